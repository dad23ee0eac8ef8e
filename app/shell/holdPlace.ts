import { nextTick } from 'vue'

const rowsIn = (box: Element) =>
  [...box.querySelectorAll<HTMLElement>('[data-row]')].map((row) => ({
    id: row.dataset.row,
    top: row.getBoundingClientRect().top,
    bottom: row.getBoundingClientRect().bottom,
  }))

/**
 * Call it before the rows of a list change, and what it answers afterwards: rows that have come or
 * gone above don't move those that are looked at. They are known by their `data-row`. Whoever sees
 * the beginning sees what is new there.
 */
export function holdPlace(box: HTMLElement | undefined): () => Promise<void> {
  const edge = box?.isConnected ? box.getBoundingClientRect().top : Infinity
  const rows = box && edge < Infinity ? rowsIn(box) : []
  const seen = rows[0] && rows[0].top < edge ? rows.filter(({ bottom }) => bottom > edge) : []
  return async () => {
    if (!box || !seen.length) return
    await nextTick()
    const now = new Map(rowsIn(box).map(({ id, top }) => [id, top]))
    const left = seen.find(({ id }) => now.has(id))
    if (left) box.scrollTop += now.get(left.id)! - left.top
  }
}
