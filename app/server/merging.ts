import { same } from '@/shell/same'

/** Names one publishing or editing, so that the server knows it however often it arrives. */
export const newDraftId = () => crypto.getRandomValues(new Uint32Array(3)).join('')

/** A form in words, line by line. */
export type Facts = Record<string, string>

const most = 8
const shown = (text: string) => (text.length > 40 ? `${text.slice(0, 40)}…` : text || '无')

const isPicture = (text: string) => text.startsWith('/')

/** The values of the fields that have a name here. */
export const factsIn = <Form extends object>(
  form: Form,
  names: { [Key in keyof Form]?: string },
): Facts =>
  Object.fromEntries(
    Object.entries(names).map(([key, name]) => [name as string, String(form[key as keyof Form])]),
  )

/** The facts that differ. */
export function changesOf(before: Facts, now: Facts) {
  const names = [...new Set([...Object.keys(before), ...Object.keys(now)])]
  const lines = names
    .map((name) => ({ name, old: before[name] || '', fresh: now[name] || '' }))
    .filter(({ old, fresh }) => old !== fresh)
    .map(({ name, old, fresh }) =>
      isPicture(old || fresh) ? `${name}已更换` : `${name}：${shown(old)} → ${shown(fresh)}`,
    )
  return lines.length > most ? [...lines.slice(0, most), `等${lines.length}处`] : lines
}

type Plain = Record<string, unknown>
/** The name of a row or a record, by which it is the same one wherever it stands. */
export type NameOf = (record: Plain) => unknown

const isRecord = (value: unknown): value is Plain =>
  typeof value === 'object' && value !== null && !Array.isArray(value)
/** The value of an empty field, by its type. */
const beginnings: Record<string, unknown> = { number: 0, string: '', object: null }

/**
 * Brings into a form what others have saved since it was opened. Where both have changed the same
 * thing, what was typed here stays. Records of different names are never mixed.
 */
export function merged<T>(before: T, mine: T, theirs: T, nameOf: NameOf = () => undefined): T {
  /** A text in a list is its own name. */
  const nameIn = (row: unknown) => (isRecord(row) ? nameOf(row) : row)
  const areRows = (value: unknown): value is unknown[] =>
    Array.isArray(value) && value.every((row) => nameIn(row) !== undefined)

  function join(was: unknown, own: unknown, other: unknown): unknown {
    if (same(own, was === undefined ? beginnings[typeof own] : was)) return other
    if (same(other, was)) return own
    if (areRows(own) && areRows(other)) {
      const rowOf = (rows: unknown, name: unknown) =>
        areRows(rows) ? rows.find((row) => nameIn(row) === name) : undefined
      return [...new Set([...other, ...own].map(nameIn))]
        .map((name) => join(rowOf(was, name), rowOf(own, name), rowOf(other, name)))
        .filter(Boolean)
    }
    if (!isRecord(own) || !isRecord(other) || nameOf(own) !== nameOf(other)) return own
    const start = isRecord(was) ? was : {}
    return Object.fromEntries(
      Object.keys({ ...other, ...own }).map((key) => [key, join(start[key], own[key], other[key])]),
    )
  }
  return join(before, mine, theirs) as T
}
