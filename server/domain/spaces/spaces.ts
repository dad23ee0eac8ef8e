/*
 * Keeps the spaces of an owner, albums with a kind of access, an order and sometimes a question,
 * and lets others look into them. Changing, deleting and sharing start from ownSpace, which finds
 * the row by id and owner and locks it, whereas looking starts from openSpace, which yields
 * nothing to a caller whom mayEnter doesn't admit. One function turns a form into columns for both
 * adding and changing, and one shapes a row for both the list and the detail. On loading, the
 * module also registers its part in erasing an account and its demo data.
 */
import { and, asc, eq, inArray, isNull, sql } from 'drizzle-orm'
import type { SpaceAlbum, SpaceDetail } from '@contract/families/spaceAlbumApi'
import { missing } from '@contract/rules/needs'
import { spaceKinds, type SpaceCode } from '@contract/rules/space'
import { sum } from '@contract/rules/sum'
import { now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { idsOf } from '../../db/lists'
import { given, prepared } from '../../db/prepared'
import { account, product, space, spaceGuest } from '../../db/schema'
import { seeds } from '../../demo/seeds'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { onErase } from '../accounts/leaving'
import { figuresSince } from '../figures'
import { askAtDoor, mayEnter } from '../products/products'
import { takeOut } from './goods'
import { noteGuest } from './guests'

type Space = typeof space.$inferSelect

/** The caller's own space, to be changed. Staff look into those of their company, and change none. */
export async function ownSpace(db: Db, { userId }: Caller, id: string): Promise<Space> {
  // The owner is part of the condition, so a space of somebody else is refused just like one that
  // is gone. The row lock lasts until the surrounding transaction ends and makes a second change
  // wait for the first.
  const [own] = await db
    .select()
    .from(space)
    .where(and(eq(space.id, id), eq(space.ownerId, userId)))
    .for('update')
  return found(own, '该相册已被删除')
}

const spaceWith = prepared((db) =>
  db
    .select({ space, name: account.name, open: sql<boolean>`${mayEnter(given('id'))}` })
    .from(space)
    .innerJoin(account, eq(account.id, space.ownerId))
    .where(eq(space.id, given('id'))),
)

/** A space into which the caller may look now. */
export async function openSpace(db: Db, caller: Caller, id: string) {
  // The query decides in one go whether the space exists and whether it is open. The id is spread
  // last, so it wins over a caller's field of the same name.
  const [row] = await spaceWith(db, { ...caller, id })
  const entered = found(row, '该相册已被删除')
  // Asking comes before the plain refusal, so that askAtDoor can answer first; if it returns, the
  // caller is still turned away.
  if (!entered.open) await askAtDoor(db, caller, id)
  if (!entered.open) refuse('您暂无权限访问该相册')
  return { ...entered.space, ownerName: entered.name }
}

const recordOf = (row: Space, pictures: number): SpaceAlbum => ({
  spaceAlbumId: row.id,
  cover: row.cover,
  albumName: row.name,
  introduce: row.introduction,
  imageNum: pictures,
  jurisdiction: row.jurisdiction as SpaceCode,
  question: row.question,
})

/** All spaces of somebody, in the owner's order; a guarded one is named before its question is asked. */
export async function spacesOf(db: Db, ownerId: string) {
  const rows = await db
    .select()
    .from(space)
    .where(eq(space.ownerId, ownerId))
    .orderBy(asc(space.sorting), asc(space.createTime))
  const ids = idsOf(rows)
  const figures = await figuresSince(db, ids, { all: '' })
  // Adds up one figure over all the spaces: with 3, 0 and 4 pictures, imageNum is 7.
  const countOf = (figure: 'pictures' | 'films') => sum(ids, (id) => figures(id).all[figure])
  return {
    spaceNum: rows.length,
    imageNum: countOf('pictures'),
    videoNum: countOf('films'),
    list: rows.map((row) => recordOf(row, figures(row.id).all.pictures)),
  }
}

export async function spaceDetail(db: Db, caller: Caller, id: string): Promise<SpaceDetail> {
  const row = await openSpace(db, caller, id)
  const own = row.ownerId === caller.userId
  // Comes after openSpace, so a caller who was refused isn't noted here. Callers whose shopId is
  // the owner aren't noted as guests.
  if (row.ownerId !== caller.shopId) await noteGuest(db, id, caller.userId, { time: now() })
  const { all } = (await figuresSince(db, [id], { all: '' }))(id)
  return {
    ...recordOf(row, all.pictures),
    answer: own ? row.answer : '',
    openShare: row.openShare ? '1' : '0',
    name: row.ownerName,
    createUserId: row.ownerId,
  }
}

export interface SpaceForm {
  cover: string
  albumName: string
  introduce: string
  jurisdiction: SpaceCode
  question: string
  answer: string
}

/** The columns that a form fills; only a guarded space has a question. */
function written(form: SpaceForm) {
  const { cover, albumName, introduce, jurisdiction, question, answer } = form
  const isGuarded = jurisdiction === spaceKinds.guarded
  // An unguarded kind passes true in place of the question and the answer, so their absence can't
  // count as lacking. A guarded one passes the texts themselves.
  const lacking = missing('space', {
    cover,
    name: albumName,
    question: !isGuarded || question,
    answer: !isGuarded || answer,
  })
  if (lacking) refuse(lacking)
  return {
    name: albumName.trim(),
    introduction: introduce.trim(),
    cover,
    jurisdiction,
    question: isGuarded ? question.trim() : '',
    answer: isGuarded ? answer.trim() : '',
  }
}

export async function addSpace(db: Db, { userId: ownerId }: Caller, form: SpaceForm) {
  // A new space goes to the end: after 0, 1 and 4 it gets 5. Without any space max is null, and
  // coalesce turns that into 0.
  const [last] = await db
    .select({ sorting: sql<number>`coalesce(max(${space.sorting}) + 1, 0)::int` })
    .from(space)
    .where(eq(space.ownerId, ownerId))
  const place = { id: newId(), ownerId, sorting: last!.sorting, createTime: now() }
  await db.insert(space).values({ ...written(form), ...place })
}

/** Another question or answer asks everybody again. */
export async function changeSpace(db: Db, caller: Caller, id: string, form: SpaceForm) {
  const old = await ownSpace(db, caller, id)
  const next = written(form)
  await db.update(space).set(next).where(eq(space.id, id))
  // Both sides are stored, trimmed texts, so added blanks or a new name alone leave the guests'
  // passes as they are. A guarded space that becomes another kind loses its question, which resets
  // them too.
  if (next.question !== old.question || next.answer !== old.answer)
    await db.update(spaceGuest).set({ passed: false }).where(eq(spaceGuest.spaceId, id))
}

export async function deleteSpace(db: Db, caller: Caller, id: string) {
  await ownSpace(db, caller, id)
  const inside = await db
    .select({ id: product.id })
    .from(product)
    .where(and(eq(product.spaceId, id), isNull(product.deletedTime)))
  // The products still in the space are taken out while it exists; those already marked as deleted
  // are left alone.
  await takeOut(db, idsOf(inside))
  await db.delete(spaceGuest).where(eq(spaceGuest.spaceId, id))
  await db.delete(space).where(eq(space.id, id))
}

export async function sortSpaces(
  db: Db,
  { userId }: Caller,
  list: { id: string; sorting: number }[],
) {
  // The owner is checked in each update, so a foreign or unknown id changes nothing and raises no
  // refusal.
  for (const { id, sorting } of list)
    await db
      .update(space)
      .set({ sorting })
      .where(and(eq(space.id, id), eq(space.ownerId, userId)))
}

export async function allowSharing(db: Db, caller: Caller, id: string, openShare: boolean) {
  await ownSpace(db, caller, id)
  await db.update(space).set({ openShare }).where(eq(space.id, id))
}

onErase('spaces', {
  owns: [spaceGuest],
  async erase(db, userId) {
    // The guest records to clear belong to other people, so they are found by the ids of the
    // deleted spaces, which only this delete returns.
    const own = await db.delete(space).where(eq(space.ownerId, userId)).returning({ id: space.id })
    await db.delete(spaceGuest).where(inArray(spaceGuest.spaceId, idsOf(own)))
  },
})

// The demo module is imported inside the function, so it isn't loaded until the demo data is asked
// for.
seeds('spaces', ['album'], () => import('./demo'))
