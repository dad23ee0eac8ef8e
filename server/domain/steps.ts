import { and, inArray, sql, type SQL } from 'drizzle-orm'
import type { PgColumn, PgTable } from 'drizzle-orm/pg-core'
import type { StepTable } from '@contract/rules/steps'
import type { Db } from '../db/connection'
import { refuse } from '../refusal'

/** Records whose `state` moves by a table of steps. */
export interface Machine<State extends string> {
  table: PgTable & { id: PgColumn; state: PgColumn }
  steps: StepTable<State>
  /** The refusal of a step that isn't open in a state. */
  stands: Readonly<Record<State, string>>
}

/** Refuses a step that isn't open in a state, with the reason. */
export function checkStep<State extends string>(
  { steps, stands }: Pick<Machine<State>, 'steps' | 'stands'>,
  name: string,
  state: State,
) {
  // Orders of albums lack some steps of the mall's, and the other way round.
  if (!steps[name]?.from.includes(state)) refuse(stands[state])
}

/**
 * Takes records a step on, all or none: one conditional update, so that the second of two requests
 * is refused and nothing happens twice.
 */
export async function takeStep<State extends string>(
  db: Db,
  machine: Machine<State>,
  records: { id: string; state: State }[],
  name: string,
  changes: Record<string, unknown> = {},
) {
  for (const { state } of records) checkStep(machine, name, state)
  const ids = records.map(({ id }) => id)
  const moved = await stepAll(db, machine, inArray(machine.table.id, ids), name, changes)
  if (moved !== ids.length) refuse('状态已变化，请刷新后重试')
}

/** Takes those of some records a step on to which it is open, and answers how many they are. */
export async function stepAll<State extends string>(
  db: Db,
  { table, steps }: { table: PgTable & { state: PgColumn }; steps: StepTable<State> },
  which: SQL | undefined,
  name: string,
  changes: Record<string, unknown> = {},
) {
  const { from, to } = steps[name]!
  const moved = await db
    .update(table)
    // A step may change nothing, and an update must write something.
    .set({ ...changes, state: to ?? sql`${table.state}` })
    .where(and(which, inArray(table.state, [...from])))
    .returning({ state: table.state })
  return moved.length
}
