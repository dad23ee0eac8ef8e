import { reactive, ref } from 'vue'
import type { PostComment } from '@contract/families/productAlbumApi'
import { toast, whileBusy } from '@/shell/feedback'
import { usePagedList } from '@/server/pagedList'
import { request, succeeded } from '@/server/request'

/** What is said of a post, and saying something. */
export function useComments(productId: string) {
  const list = usePagedList(
    (page, options) =>
      request.post(
        '/api/productAlbumApi/doGetCommentsInfoByProductId',
        { productId, ...page },
        options,
      ),
    { key: 'id', ownScroll: true, later: true },
  )
  /** The comment that is answered; nothing for a comment of one's own. */
  const answered = ref<PostComment>()

  /** Answers whether it was said. */
  async function say(content: string) {
    const commentsInfoId = answered.value?.id
    const type = commentsInfoId ? '2' : '3'
    const fields = { productId, type, content, commentsInfoId } as const
    const path = '/api/productAlbumApi/addCommentsInfo'
    if (!succeeded(await whileBusy(() => request.post(path, fields)))) return false
    toast('评论成功')
    void list.reload()
    return true
  }
  return reactive({ list, answered, say })
}
