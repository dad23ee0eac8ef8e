/*
 * Fills the colour and size library of each demo person from the goods they own; whoever owns none
 * gets what startLibrary gives.
 */
import { libraryColor, librarySize } from '../db/schema'
import { startLibrary } from '../domain/library'
import { newId } from '../ids'
import type { DemoStep } from './world'

/** Each shop chooses from the colours and sizes that its goods have. */
export const seedLibraries: DemoStep = async (db, { people, goods, idOf }) => {
  for (const { name: owner } of people) {
    const userId = idOf(owner)
    const own = goods.filter((one) => one.owner === owner)
    if (own.length === 0) {
      await startLibrary(db, userId)
      continue
    }
    // The Set drops repeats: goods in S, M and in M, L give three rows, not four.
    const rows = (names: string[]) =>
      [...new Set(names)].map((name) => ({ id: newId(), userId, name }))
    await db.insert(libraryColor).values(rows(own.flatMap(({ colours }) => colours)))
    await db
      .insert(librarySize)
      .values(rows(own.flatMap(({ sizes }) => sizes)).map((row) => ({ ...row, kind: '1' })))
  }
}
