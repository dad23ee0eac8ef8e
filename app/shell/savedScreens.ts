import { isPageOver } from './pageEnd'
import type { SavedScreen, Screen } from './stack'

/**
 * The tab's memory of its screens: their order, each screen's opening and its typed work. Each has
 * an entry of its own, so a large query is written once and not with every move.
 */
const listKey = 'screens'
const parkedKey = 'parked'
const visitKey = 'visit'
const reloadKey = 'reloadedAt'
const screenKey = (id: number) => `screen.${id}`
const placeKey = (id: number) => `place.${id}`
const draftKey = (id: number, name: string) => `draft.${id}.${name}`
const memoryKey = /^(draft|place)\.(\d+)(.*)$/

function attempt<T>(use: (area: Storage) => T): T | undefined {
  // The screens of the next page lie there already.
  if (isPageOver()) return undefined
  try {
    return use(sessionStorage)
  } catch {
    return undefined
  }
}

const read = <T>(key: string): T | undefined =>
  attempt((area) => JSON.parse(area.getItem(key) ?? 'null') ?? undefined)
const write = (key: string, value: unknown) =>
  attempt((area) => area.setItem(key, JSON.stringify(value)))

let kept: number[] = []

export const savedScreens = {
  /** Tells the history entries that these screens stand for from older ones of the same tab. */
  visit: () => read<string>(visitKey),
  startVisit(): string {
    const visit = Math.random().toString(36).slice(2)
    write(visitKey, visit)
    savedScreens.read()
    savedScreens.keep([], [])
    return visit
  },
  read(): { screens: SavedScreen[]; parked: SavedScreen[] } {
    const lists = [listKey, parkedKey].map((key) => read<number[]>(key) ?? [])
    kept = lists.flat()
    const [screens = [], parked = []] = lists.map((ids) =>
      ids.flatMap((id) => read<SavedScreen>(screenKey(id)) ?? []),
    )
    return { screens, parked }
  },
  keep(screens: SavedScreen[], parked: SavedScreen[]) {
    const all = [...screens, ...parked]
    const ids = all.map((screen) => screen.id)
    const gone = new Set(kept.filter((id) => !ids.includes(id)))
    for (const { id, path, query, shop, slot } of all)
      if (!kept.includes(id)) write(screenKey(id), { id, path, query, shop, slot })
    if (gone.size) savedScreens.forget(gone)
    write(listKey, ids.slice(0, screens.length))
    write(parkedKey, ids.slice(screens.length))
    kept = ids
  },
  /** Numbers begin anew after a reload: nothing of theirs may be left for the next screen. */
  forget: (ids: Set<number>) =>
    attempt((area) => {
      for (const key of Object.keys(area))
        if (ids.has(Number(/^(?:screen|draft|place)\.(\d+)/.exec(key)?.[1]))) area.removeItem(key)
    }),
  /** Typed work and place of a screen, for `keepMemory` to give to another one. */
  readMemory: (id: number): Record<string, string> =>
    Object.fromEntries(
      attempt((area) =>
        Object.keys(area).flatMap((key) => {
          const [, kind, owner, name] = memoryKey.exec(key) ?? []
          return Number(owner) === id ? [[`${kind}.*${name}`, area.getItem(key)!]] : []
        }),
      ) ?? [],
    ),
  keepMemory(id: number, memory: Record<string, string>) {
    for (const [key, text] of Object.entries(memory))
      attempt((area) => area.setItem(key.replace('*', String(id)), text))
  },
  /** When the page was loaded anew for want of newer code. */
  lastReload: () => read<number>(reloadKey) ?? 0,
  noteReload: () => write(reloadKey, Date.now()),
  readPlace: (id: number) => read<number>(placeKey(id)),
  keepPlace: (id: number, top: number) => write(placeKey(id), top),
  readDraft: <T>(id: number, name: string) => read<{ value: T }>(draftKey(id, name)),
  /** A screen that is done or closed lives on until it has slid away, and may still hear replies. */
  keepDraft(of: Pick<Screen, 'id' | 'closed' | 'finished'>, name: string, value: unknown) {
    if (!of.closed && !of.finished) write(draftKey(of.id, name), { value })
  },
}
