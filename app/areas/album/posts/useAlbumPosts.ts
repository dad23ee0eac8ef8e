/*
 * Wraps a paged list of posts whose request joins the caller's query with the current search text.
 * Events patch the loaded rows directly where they carry enough to do so, and otherwise have the
 * list read again.
 */
import type { Ref } from 'vue'
import '../events'
import { readPosts, type AlbumQuery } from './reads'
import { onEvent } from '@/shell/events'
import { usePagedList } from '@/server/pagedList'

/** The posts of an album, of the own one by default. What changes elsewhere changes here too. */
export function useAlbumPosts(
  query: () => AlbumQuery,
  { endText, queryName }: { endText?: string; queryName?: Ref<string> } = {},
) {
  let text = queryName?.value ?? ''
  const list = usePagedList(readPosts, {
    key: 'id',
    wish: () => ({ ...query(), queryName: text }),
    place: 'place',
    endText,
  })
  const without = ({ id }: { id: string }) => {
    list.rows = list.rows.filter((row) => row.id !== id)
  }
  onEvent('albumChanged', (change) => {
    if (change.what === 'gone') without(change)
    if (change.what === 'edited')
      list.rows = list.rows.map((row) => (row.id === change.post.id ? change.post : row))
    if (change.what === 'posts') void list.refresh()
  })
  onEvent('postMarked', ({ id, isCollection }) => {
    for (const row of list.rows) if (row.id === id) row.isCollection = isCollection
  })

  function search(typed: string) {
    // The text is set before the restart, since `wish` takes whatever it holds when called; typed
    // spaces alone become an empty search.
    text = typed.trim()
    if (queryName) queryName.value = text
    return list.restart()
  }
  return { list, without, search }
}
