import { sql } from 'drizzle-orm'
import { toSnakeCase } from 'drizzle-orm/casing'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'

/**
 * The name of a column without its table's: PostgreSQL takes no other to the left of "=" in an update,
 * and in the list of an insert.
 */
export const bare = (column: AnyPgColumn) => sql.identifier(toSnakeCase(column.name))

/** The new value in an insert whose row is there already. */
export const brought = (column: AnyPgColumn) => sql`excluded.${bare(column)}`

export const bareList = (...columns: AnyPgColumn[]) => sql.join(columns.map(bare), sql`, `)
