import { reactive, ref } from 'vue'
import type { PostComment } from '@contract/families/productAlbumApi'
import { remarkKinds } from '@contract/rules/album'
import { toast, whileBusy } from '@/shell/feedback'
import { usePagedList } from '@/server/pagedList'
import { request, succeeded } from '@/server/request'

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
    const type = commentsInfoId ? remarkKinds.answer : remarkKinds.comment
    const fields = { productId, type, content, commentsInfoId }
    const path = '/api/productAlbumApi/addCommentsInfo'
    if (!succeeded(await whileBusy(() => request.post(path, fields)))) return false
    toast('评论成功')
    void list.reload()
    return true
  }
  return reactive({ list, answered, say })
}
