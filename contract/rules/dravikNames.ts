/**
 * What the company's book calls things on the wire. Everywhere else they have the names of a seller's own book:
 * fields are translated where they come and go, and answers bear both.
 */
const names = {
  xsId: 'id',
  ssId: 'id',
  ssNumber: 'recordCode',
  khId: 'buyId',
  lwdwId: 'buyId',
  name: 'buyName',
  spxxId: 'productId',
  spbmId: 'skuId',
} as const
type Names = typeof names

export type InOurNames<T> = T extends readonly (infer Row)[]
  ? InOurNames<Row>[]
  : T extends object
    ? { [Key in keyof T as Key extends keyof Names ? Names[Key] : Key]: InOurNames<T[Key]> }
    : T

type Plain = Record<string, unknown>
/** Goes through a record and all that is in it. */
function through(value: unknown, named: (record: Plain) => Plain): unknown {
  if (Array.isArray(value)) return value.map((row) => through(row, named))
  if (typeof value !== 'object' || value === null) return value
  const parts = Object.entries(value).map(([key, part]) => [key, through(part, named)])
  return named(Object.fromEntries(parts))
}

export const inOurNames = <T>(sent: T) =>
  through(sent, (record) =>
    Object.fromEntries(
      Object.entries(record).map(([key, value]) => [names[key as keyof Names] ?? key, value]),
    ),
  ) as InOurNames<T>

/** Fields for the company's book; `id` is what it calls the record that they are about. */
export function inTheirNames<T>(fields: InOurNames<T>, id: 'xsId' | 'ssId') {
  const theirs = { id, buyId: 'khId', buyName: 'name', productId: 'spxxId', skuId: 'spbmId' }
  return through(fields, (record) =>
    Object.fromEntries(
      Object.entries(record).map(([key, value]) => [
        theirs[key as keyof typeof theirs] ?? key,
        value,
      ]),
    ),
  ) as T
}

export const inBothNames = <T>(answer: T) =>
  through(answer, (record) => {
    const theirs = Object.entries(names).filter(([, ours]) => ours in record)
    return { ...Object.fromEntries(theirs.map(([key, ours]) => [key, record[ours]])), ...record }
  }) as T
