import { and, asc, desc, eq, getTableColumns, ne } from 'drizzle-orm'
import type { ColorSizeLibrary, labelApi, LibraryWatermark } from '@contract/families/labelApi'
import type { Received } from '@contract/fields'
import type { Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { libraryColor, librarySize, libraryWatermark } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { onJoin } from '../accounts/joining'
import type { Variant } from './variants'

const firstColours = ['黑', '白', '灰', '红', '粉', '黄', '绿', '蓝', '紫', '棕']
const firstSizes = ['均码', 'S', 'M', 'L', 'XL', 'XXL']

/** A new shop finds the usual colours and sizes, so that its first product takes no typing. */
export async function startLibrary(db: Db, userId: string) {
  await db.insert(libraryColor).values(firstColours.map((name) => ({ id: newId(), userId, name })))
  await db
    .insert(librarySize)
    .values(firstSizes.map((name) => ({ id: newId(), userId, name, kind: '1' })))
}
onJoin(startLibrary)

type NamedVariant = Pick<Variant, 'color' | 'size'> &
  Partial<Pick<Variant, 'sizeType' | 'sizeTotal'>>

/** Adds the colours and sizes of goods from elsewhere: the editor keeps only those that it finds here. */
export async function learnVariants(db: Db, userId: string, variants: NamedVariant[]) {
  const colours = [...new Set(variants.map(({ color }) => color))].filter(Boolean)
  const sizes = new Map(
    variants.map(({ size, sizeType: kind = '1', sizeTotal: pieces = 1 }) => [
      `${kind} ${size}`,
      { name: size, kind, pieces },
    ]),
  )
  const named = [...sizes.values()].filter(({ name }) => name)
  if (colours.length)
    await db
      .insert(libraryColor)
      .values(colours.map((name) => ({ id: newId(), userId, name })))
      .onConflictDoNothing()
  if (named.length)
    await db
      .insert(librarySize)
      .values(named.map((size) => ({ id: newId(), userId, ...size })))
      .onConflictDoNothing()
}

export async function libraryOf(db: Db, userId: string): Promise<ColorSizeLibrary> {
  const colours = await db
    .select()
    .from(libraryColor)
    .where(eq(libraryColor.userId, userId))
    .orderBy(asc(libraryColor.id))
  const sizes = await db
    .select()
    .from(librarySize)
    .where(eq(librarySize.userId, userId))
    .orderBy(asc(librarySize.id))
  const ofKind = (kind: string) =>
    sizes
      .filter((row) => row.kind === kind)
      .map(({ id, name, pieces }) => ({ sizeId: id, size: name, sizeTotal: pieces }))
  return {
    colorList: colours.map(({ id, name }) => ({ colorId: id, color: name })),
    sizeList: ofKind('1'),
    sizeListLM: ofKind('2'),
  }
}

/** Adds a colour, or renames the one with `id`. */
export async function saveColour(db: Db, userId: string, name: string, id?: string) {
  const [taken] = await db
    .select()
    .from(libraryColor)
    .where(
      and(
        eq(libraryColor.userId, userId),
        eq(libraryColor.name, name),
        id ? ne(libraryColor.id, id) : undefined,
      ),
    )
  if (taken) refuse('该颜色已存在')
  if (!id) return db.insert(libraryColor).values({ id: newId(), userId, name })
  const changed = await db
    .update(libraryColor)
    .set({ name })
    .where(and(eq(libraryColor.id, id), eq(libraryColor.userId, userId)))
    .returning()
  found(changed[0], '该颜色已被删除')
}

/** Adds a size or a pack, or changes the one with `id`. */
export async function saveSize(
  db: Db,
  userId: string,
  size: { name: string; kind: string; pieces: number },
  id?: string,
) {
  const [taken] = await db
    .select()
    .from(librarySize)
    .where(
      and(
        eq(librarySize.userId, userId),
        eq(librarySize.kind, size.kind),
        eq(librarySize.name, size.name),
        id ? ne(librarySize.id, id) : undefined,
      ),
    )
  if (taken) refuse('该尺码已存在')
  if (!id) return db.insert(librarySize).values({ id: newId(), userId, ...size })
  const changed = await db
    .update(librarySize)
    .set(size)
    .where(and(eq(librarySize.id, id), eq(librarySize.userId, userId)))
    .returning()
  found(changed[0], '该尺码已被删除')
}

export function watermarksOf(
  db: Db,
  userId: string,
  { limit = 10, offset = 1 }: PageWish,
): Promise<LibraryWatermark[]> {
  const { userId: owner, ...columns } = getTableColumns(libraryWatermark)
  return db
    .select(columns)
    .from(libraryWatermark)
    .where(eq(owner, userId))
    .orderBy(desc(libraryWatermark.id))
    .limit(limit)
    .offset((offset - 1) * limit)
}

export async function keepWatermark(
  db: Db,
  userId: string,
  {
    type,
    content,
    color,
    size = 50,
    shadow = 0,
    transparency = 100,
    rotate = 0,
  }: Omit<Received<typeof labelApi.addUserWatermark.fields>, 'userId'>,
) {
  if (!content) refuse('请输入文本信息')
  await db.insert(libraryWatermark).values({
    id: newId(),
    userId,
    type,
    content,
    color: color.replace('#', ''),
    size: String(size),
    shadow: String(shadow),
    transparency: String(transparency),
    rotate: String(rotate),
  })
}
