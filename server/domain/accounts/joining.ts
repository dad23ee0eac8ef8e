import type { Db } from '../../db/connection'

type Act = (db: Db, userId: string) => Promise<unknown>

const joined: Act[] = []
const renamed: Act[] = []

/** What a subject has ready for a new account. */
export const onJoin = (act: Act) => void joined.push(act)
/** What follows when a shop has another name, or somebody has a shop now. */
export const onRename = (act: Act) => void renamed.push(act)

const all = (acts: Act[]) => async (db: Db, userId: string) => {
  for (const act of acts) await act(db, userId)
}
export const welcome = all(joined)
export const announceName = all(renamed)
