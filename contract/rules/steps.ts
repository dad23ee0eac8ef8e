/**
 * The life of a record is a table of steps: by whom, from which states, and to which one. Server and
 * screens read the same table. States are words; their codes on the wire stand beside each table.
 */
export interface Step<State extends string = string, Role extends string = string> {
  by: readonly (Role | 'server')[]
  from: readonly State[]
  /** Missing: the record stays in its state. */
  to?: State
  /** True: only for orders that buyer and seller settle between themselves; false: only for the others. */
  offline?: boolean
}

export type StepTable<State extends string = string, Role extends string = string> = Readonly<
  Record<string, Step<State, Role>>
>

export const stepIsOpen = (step: Step, by: string, state: string, offline = false) =>
  step.by.includes(by) &&
  step.from.includes(state) &&
  (step.offline === undefined || step.offline === offline)

export const keysOf = <Key extends string>(table: Readonly<Record<Key, unknown>>) =>
  Object.keys(table) as Key[]

/** The word behind a code of the wire. */
export const wordOf = <Word extends string>(
  codes: Readonly<Record<Word, string | number>>,
  code: string | number,
) => keysOf(codes).find((word) => codes[word] === code)

/** The states to which a table gives one of some values. */
export const statesWith = <State extends string, Value>(
  table: Readonly<Record<State, Value>>,
  ...values: NoInfer<Value>[]
) => keysOf(table).filter((state) => values.includes(table[state]))
