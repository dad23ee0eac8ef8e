/*
 * Names the province of a position by finding its region in the outlines of China, or the nearest
 * one where no outline holds it, and looking up the first two characters of its code.
 */
import {
  onMap,
  outlinesIn,
  regionAt,
  type OutlineFile,
  type Outlines,
} from '@contract/rules/china/outlines'
import type { Position } from '@contract/rules/china/position'
import { provinceGroups } from '../orders/freight'

let china: Promise<Outlines> | undefined
async function loadChina() {
  const { default: file } = await import('@contract/rules/china/data/cities.json')
  return outlinesIn(file as unknown as OutlineFile, 2)
}

const provinces = new Map(
  provinceGroups.flatMap(({ list }) => list).map(({ id, name }) => [id.slice(0, 2), name]),
)

/** The province in which a position lies, by its short name; the outlines cut off some coasts. */
export async function provinceAt(position: Position) {
  // The promise is kept, not its result, so calls made at the same time share one load.
  const outlines = await (china ??= loadChina())
  const [x, y] = onMap(position.longitude, position.latitude)
  const away = ({ at }: Outlines['regions'][number]) => Math.hypot(at[0] - x, at[1] - y)
  const region =
    regionAt(outlines, position) ??
    outlines.regions.reduce((nearest, one) => (away(one) < away(nearest) ? one : nearest))
  return provinces.get(region.code.slice(0, 2)) ?? ''
}
