import type { Db } from './connection'

interface Statement {
  /** The database keeps its plan under this name. */
  name: string
  text: string
}

/** The work of a database, or of a transaction's connection, beside building queries. */
export interface Line {
  /** Runs SQL that was written once; times come as text. */
  run(statement: Statement, values: unknown[]): Promise<{ rows: unknown[] }>
  /** Absent inside of a transaction. */
  begin?<T>(work: (db: Db) => Promise<T>): Promise<T>
}
const lines = new WeakMap<Db, Line>()
export const lineOf = (db: Db) => lines.get(db)!

export function onLine(db: unknown, line: Line) {
  lines.set(db as Db, line)
  return db as Db
}
