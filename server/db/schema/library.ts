import { integer, pgTable, text, uniqueIndex, index } from 'drizzle-orm/pg-core'
import { idColumn, moment } from './columns'

export const libraryColor = pgTable(
  'library_color',
  { id: idColumn().primaryKey(), userId: idColumn().notNull(), name: text().notNull() },
  (t) => [uniqueIndex('library_color_name').on(t.userId, t.name)],
)

export const librarySize = pgTable(
  'library_size',
  {
    id: idColumn().primaryKey(),
    userId: idColumn().notNull(),
    name: text().notNull(),
    /** "1" a single size, "2" a pack of `pieces`. */
    kind: text().notNull(),
    pieces: integer().notNull().default(1),
  },
  (t) => [uniqueIndex('library_size_name').on(t.userId, t.kind, t.name)],
)

/** Size charts ("1") and after-sale statements ("2") as pictures. Products keep a picture of their own. */
export const specImage = pgTable(
  'spec_image',
  {
    id: idColumn().primaryKey(),
    userId: idColumn().notNull(),
    kind: text().notNull(),
    image: text().notNull(),
    createTime: moment().notNull(),
  },
  (t) => [index('spec_image_user').on(t.userId, t.kind)],
)

/** Watermarks that a seller uses again. */
export const libraryWatermark = pgTable(
  'library_watermark',
  {
    id: idColumn().primaryKey(),
    userId: idColumn().notNull(),
    /** "1" text, "2" picture, "3" the code of the own shop. */
    type: text().$type<'1' | '2' | '3'>().notNull(),
    content: text().notNull(),
    color: text().notNull(),
    size: text().notNull(),
    shadow: text().notNull(),
    transparency: text().notNull(),
    rotate: text().notNull().default('0'),
  },
  (t) => [index('library_watermark_user').on(t.userId)],
)
