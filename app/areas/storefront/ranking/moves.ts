/** The order of a ranking, as it is shown: ascending, or with the last place first. */
export interface Shown {
  order: string[]
  ascending: boolean
}

/** The place of what stands at a position, from 1. */
export const placeAt = (at: number, total: number, ascending: boolean) =>
  ascending ? at + 1 : total - at

/** Puts one at a place from 1; what lies beyond the ends is put at the nearest one. */
export function moveTo({ order, ascending }: Shown, id: string, place: number) {
  const rest = order.filter((other) => other !== id)
  const at = ascending ? place - 1 : order.length - place
  rest.splice(Math.min(Math.max(0, at), rest.length), 0, id)
  return rest
}

/** Carries out all places that were typed, each as it stands once the ones before have been. */
export function moveAll({ order, ascending }: Shown, typed: Record<string, number>) {
  const open = new Map(Object.entries(typed))
  let moved = order
  for (let at = 0; at < moved.length; at++) {
    const id = moved[at]!
    const place = open.get(id)
    if (!place) continue
    open.delete(id)
    moved = moveTo({ order: moved, ascending }, id, place)
  }
  // One that jumped over the place where it would have been met.
  for (const [id, place] of open) moved = moveTo({ order: moved, ascending }, id, place)
  return moved
}
