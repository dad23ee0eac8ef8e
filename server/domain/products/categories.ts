import { and, asc, eq, inArray, or, sql } from 'drizzle-orm'
import type { CategoryLabel } from '@contract/families/labelApi'
import type { Db } from '../../db/connection'
import { idsOf } from '../../db/lists'
import { category, productCategory } from '../../db/schema'
import { takeTurns } from '../../db/transaction'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { refreshMany } from './listings'
import { sellerOf } from './products'

type Category = typeof category.$inferSelect
const categoryGone = '该分类已被删除'

/** The two levels of a shop's categories, in their order. Staff have those of their company. */
export async function categoryTree(db: Db, userId: string): Promise<CategoryLabel[]> {
  const rows = await db
    .select()
    .from(category)
    .where(eq(category.userId, sellerOf(userId)))
    .orderBy(asc(category.sorting))
  const under = (parentId: string): CategoryLabel[] =>
    rows
      .filter((row) => row.parentId === parentId)
      .map(({ id, name, sorting, image }) => ({
        labelId: id,
        labelName: name,
        sorting,
        image,
        labelList: parentId ? [] : under(id),
      }))
  return under('')
}

async function siblings(db: Db, userId: string, parentId: string) {
  // Of the first one there is no row to be locked.
  await takeTurns(db, `categories ${userId}`)
  return db
    .select()
    .from(category)
    .where(and(eq(category.userId, userId), eq(category.parentId, parentId)))
    .orderBy(asc(category.sorting))
}

async function ownCategory(db: Db, userId: string, id: string): Promise<Category> {
  const [row] = await db
    .select()
    .from(category)
    .where(and(eq(category.id, id), eq(category.userId, userId)))
  return found(row, categoryGone)
}

const refuseTaken = (rows: Category[], name: string) => {
  if (rows.some((row) => row.name === name)) refuse('添加失败，已存在该分类')
}

export async function addCategory(
  db: Db,
  userId: string,
  { name, image, parentId }: { name: string; image: string; parentId: string },
) {
  if (parentId && (await ownCategory(db, userId, parentId)).parentId) refuse('分类最多两级')
  const rows = await siblings(db, userId, parentId)
  refuseTaken(rows, name)
  const sorting = (rows.at(-1)?.sorting ?? 0) + 1
  await db.insert(category).values({ id: newId(), userId, parentId, name, image, sorting })
}

export async function changeCategory(
  db: Db,
  userId: string,
  id: string,
  { name, image }: { name?: string; image?: string },
) {
  const before = await ownCategory(db, userId, id)
  const others = (await siblings(db, userId, before.parentId)).filter((row) => row.id !== id)
  if (name) refuseTaken(others, name)
  await db
    .update(category)
    .set({ name: name ?? sql`${category.name}`, image: image ?? sql`${category.image}` })
    .where(eq(category.id, id))
  if (name && name !== before.name) await refreshMany(db, await filedUnder(db, [id]))
}

/** Products in any of these categories. */
async function filedUnder(db: Db, ids: string[]) {
  const rows = await db
    .selectDistinct({ id: productCategory.productId })
    .from(productCategory)
    .where(inArray(productCategory.categoryId, ids))
  return idsOf(rows)
}

/** Products stay; they are only no longer filed there. */
export async function deleteCategory(db: Db, userId: string, id: string) {
  const { parentId } = await ownCategory(db, userId, id)
  const gone = await db
    .delete(category)
    .where(or(eq(category.id, id), eq(category.parentId, id)))
    .returning({ id: category.id })
  const products = await filedUnder(db, idsOf(gone))
  await db.delete(productCategory).where(inArray(productCategory.categoryId, idsOf(gone)))
  await refreshMany(db, products)
  await putInOrder(db, await siblings(db, userId, parentId))
}

export async function moveCategory(db: Db, userId: string, id: string, place: number) {
  const { parentId } = await ownCategory(db, userId, id)
  const rows = await siblings(db, userId, parentId)
  // It may have been deleted a moment ago.
  const moved = found(
    rows.find((row) => row.id === id),
    categoryGone,
  )
  const others = rows.filter((row) => row !== moved)
  await putInOrder(db, others.toSpliced(place - 1, 0, moved))
}

async function putInOrder(db: Db, rows: Category[]) {
  for (const [at, row] of rows.entries())
    if (row.sorting !== at + 1)
      await db
        .update(category)
        .set({ sorting: at + 1 })
        .where(eq(category.id, row.id))
}

/**
 * Finds categories by their joined names. A name may hold commas itself, so the longest one that fits is
 * meant.
 */
export async function categoriesNamed(db: Db, userId: string, joined: string) {
  const labels = (await categoryTree(db, userId))
    .flatMap(({ labelList }) => labelList)
    .toSorted((a, b) => b.labelName.length - a.labelName.length)
  const ids: string[] = []
  for (let rest = `${joined},`; rest;) {
    const named = labels.filter(({ labelName }) => rest.startsWith(`${labelName},`))
    const name = named[0]?.labelName ?? rest.slice(0, rest.indexOf(','))
    ids.push(...named.flatMap((label) => (label.labelName === name ? [label.labelId] : [])))
    rest = rest.slice(name.length + 1)
  }
  return ids
}

/** Leaves out the ids of other shops' categories. */
export async function ownCategories(db: Db, userId: string, ids: string[]) {
  if (!ids.length) return []
  const rows = await db
    .select({ id: category.id })
    .from(category)
    .where(and(eq(category.userId, userId), inArray(category.id, ids)))
  return idsOf(rows)
}

/** Files products under these categories of their shop, and no others. */
export async function fileUnder(db: Db, userId: string, products: string[], ids: string[]) {
  await db.delete(productCategory).where(inArray(productCategory.productId, products))
  const categories = await ownCategories(db, userId, ids)
  const places = products.flatMap((productId) =>
    categories.map((categoryId) => ({ categoryId, productId })),
  )
  if (places.length) await db.insert(productCategory).values(places)
}
