/** The codes of the wire by the words that the app speaks of: `{ unpaid: '1', paid: '2' }`. */
export type Codes = Readonly<Record<string, string | number>>

/** The fields of a record that come as codes, each with its table. */
type Tables<R> = { readonly [Field in keyof R]?: Codes }

/** A record with words where the wire has codes. */
export type InWords<R, T extends Tables<R>> = {
  [Field in keyof R]: Field extends keyof T
    ? (T[Field] extends Codes ? keyof T[Field] & string : R[Field]) | Extract<R[Field], undefined>
    : R[Field]
}

/** The same record in words; each subject calls it where it reads, so that screens meet no codes. */
export function inWords<R extends object, const T extends Tables<R>>(record: R, tables: T) {
  const read = { ...record } as Record<string, unknown>
  for (const [field, codes] of Object.entries(tables as Record<string, Codes>))
    read[field] = Object.keys(codes).find((word) => String(codes[word]) === String(read[field]))
  return read as InWords<R, T>
}
