/** The order of a ranking, as it is shown: ascending, or with the last place first. */
export interface Shown {
  order: string[]
  ascending: boolean
}

/** The place of what stands at a position, from 1. */
export const placeAt = (at: number, total: number, ascending: boolean) =>
  ascending ? at + 1 : total - at

/**
 * Puts products at places from 1, all others follow as they did. What lies beyond the ends is put at
 * the nearest one.
 */
export function putAt({ order, ascending }: Shown, places: Record<string, number>) {
  const moved = order.filter((id) => !(id in places))
  const last = order.length - 1
  const wanted = order.flatMap((id) => {
    const place = places[id]
    if (!place) return []
    const at = ascending ? place - 1 : order.length - place
    return { id, at: Math.min(Math.max(0, at), last) }
  })
  // From the front on, so that none moves one that has its place already.
  for (const { id, at } of wanted.sort((a, b) => a.at - b.at)) moved.splice(at, 0, id)
  return moved
}
