import { sql } from 'drizzle-orm'
import type { Db } from './connection'

interface Buildable<Rows> {
  prepare(name: string): { execute(values: Record<string, unknown>): Promise<Rows> }
}

let lastName = 0

/** Stands for a value that is given with each request. */
export const given = (name: string) => sql.placeholder(name)

/**
 * A query on a road that every screen takes: writing its SQL costs more than its answer, so that is
 * done once for each `shape`, and the database keeps its plan.
 */
export function prepared<Rows, Shape extends string = ''>(
  build: (db: Db, shape: Shape) => Buildable<Rows>,
) {
  const names = new Map<Shape, string>()
  const ready = new WeakMap<Db, Map<Shape, ReturnType<Buildable<Rows>['prepare']>>>()
  return (db: Db, values: Record<string, unknown>, shape = '' as Shape): Promise<Rows> => {
    const queries = ready.get(db) ?? new Map()
    ready.set(db, queries)
    if (!queries.has(shape)) {
      if (!names.has(shape)) names.set(shape, `q${++lastName}`)
      queries.set(shape, build(db, shape).prepare(names.get(shape)!))
    }
    return queries.get(shape)!.execute(values)
  }
}
