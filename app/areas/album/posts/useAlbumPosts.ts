import type { Ref } from 'vue'
import type { SentTo } from '@contract/api'
import '@/areas/products/events'
import { onEvent } from '@/shell/events'
import { usePagedList } from '@/server/pagedList'
import { request } from '@/server/request'

/** Posts of an album, of the own one by default, which stay what they are elsewhere. */
export function useAlbumPosts(
  asked: () => SentTo<'/api/productAlbumApi/doGetUseProductAlbumList'>,
  { endText, queryName }: { endText?: string; queryName?: Ref<string> } = {},
) {
  /** What is typed counts for all pages once it was searched for. */
  let text = queryName?.value ?? ''
  const list = usePagedList(
    (page, options) => {
      const fields = { ...asked(), queryName: text, ...page }
      return request.get('/api/productAlbumApi/doGetUseProductAlbumList', fields, options)
    },
    { key: 'id', place: 'place', endText },
  )
  const without = ({ id }: { id: string }) => {
    list.rows = list.rows.filter((row) => row.id !== id)
  }
  onEvent('isRefreshByHome', (news) => {
    if (news.type === 1) without(news)
    if (news.type === 2) list.rows = list.rows.map((row) => (row.id === news.id ? news.data : row))
    if (news.type === 3) void list.refresh()
  })
  onEvent('postMarked', ({ id, isCollection }) => {
    for (const row of list.rows) if (row.id === id) row.isCollection = isCollection
  })

  function search(typed: string) {
    text = typed.trim()
    if (queryName) queryName.value = text
    return list.restart()
  }
  return { list, without, search }
}
