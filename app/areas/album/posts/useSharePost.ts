import { postMedia } from '@contract/rules/album'
import { askOpening } from '@/areas/sharing/askOpening'
import { toast, whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { succeeded } from '@/server/request'
import { readOnePost, readSpecs, type Post } from './reads'

/** What few may see goes out by its owner alone, who is asked first. */
export function mayGoOut({ jurisdiction, isMe }: Pick<Post, 'jurisdiction' | 'isMe'>) {
  if (jurisdiction === 'everybody') return true
  if (isMe) return askOpening()
  toast('这条动态没有对所有人公开，只能由发布者分享')
  return false
}

/** Opens the share window with a post, if it may go out; a screen may know no more of it than its id. */
export function useSharePost() {
  const { askWindow } = useScreen()
  async function sharePost(post: Post) {
    if (!(await mayGoOut(post))) return
    const reply = await whileBusy(() => readSpecs(post.id))
    if (!succeeded(reply)) return
    const { productCode, colorList } = reply.data
    const product = {
      ...post,
      albumType: postMedia[post.albumType],
      shopId: post.createUserId,
      productCode,
      list: colorList.map(({ color, list }) => ({
        color,
        sizeList: list.map(({ size, stock }) => ({ size, skuStock: String(stock) })),
      })),
    }
    void askWindow('popups/share', { product })
  }
  async function sharePostWith(id: string) {
    const reply = await whileBusy(() => readOnePost(id))
    if (succeeded(reply)) await sharePost(reply.data)
  }
  return { sharePost, sharePostWith }
}
