import { bigint, text, timestamp } from 'drizzle-orm/pg-core'

/** Ids are decimal text: they are too long for a number. */
export const idColumn = () => text()
/** Whole cents. */
export const cents = () => bigint({ mode: 'number' })
export const moment = () => timestamp({ withTimezone: true, mode: 'date', precision: 3 })
