import type { Db } from '../../db/connection'

type Act = (db: Db, userId: string) => Promise<unknown>

const joined: Act[] = []
const renamed: Act[] = []
const signedIn: Act[] = []
const proved: Act[] = []

/** The part of a subject when an account is new. */
export const onJoin = (act: Act) => void joined.push(act)
/** Called when a shop has another name, or somebody has a shop now. */
export const onRename = (act: Act) => void renamed.push(act)
/** Called when somebody has proved who they are. */
export const onSignIn = (act: Act) => void signedIn.push(act)

/** Called when a code proves a phone that until then only a company had named. */
export const onFirstProof = (act: Act) => void proved.push(act)

const all = (acts: Act[]) => async (db: Db, userId: string) => {
  for (const act of acts) await act(db, userId)
}
export const welcome = all(joined)
export const announceName = all(renamed)
export const greet = all(signedIn)
export const takeOver = all(proved)
