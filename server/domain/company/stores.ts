/*
 * Runs the relation between a company and the shops below it: lists them, moves them between
 * levels, releases them, and takes them in by a phone code or an invitation. Company and level are
 * read from the account row and changed through `become`, while `lowerStore` keeps since when a
 * shop has been there and which staff member brought it. Both ways in end in `attach`. A release
 * leaves a time in `storeRelease`, which `acceptInvitation` compares with that of the invitation.
 * The row locks here last until the transaction ends, so the changing functions need one around
 * them.
 */
import { and, desc, eq, gt, inArray, sql, type SQL } from 'drizzle-orm'
import type { LowerStore, StaffInvitee, StoreInvitation } from '@contract/families/companyApi'
import type { LowerShop } from '@contract/families/userInfoApi'
import { may, refusalOf } from '@contract/rules/account'
import { mallStates } from '@contract/rules/mallOrder'
import { statesIn } from '@contract/rules/orderStages'
import { now, timeText } from '../../clock'
import { personOf, type Caller } from '../../context'
import type { Db } from '../../db/connection'
import { holdsAll, isOneOf, placeOf, type PageWish } from '../../db/lists'
import {
  account,
  lowerStore,
  orderParcel,
  staffMember,
  storeInvitation,
  storeRelease,
} from '../../db/schema'
import { notify } from '../../notices'
import { found, refuse } from '../../refusal'
import { accountByPhone, lockedPerson, readAccount } from '../accounts/accounts'
import { become } from '../accounts/becoming'
import { useCode } from '../accounts/codes'
import { onErase } from '../accounts/leaving'
import { daysAgo, figuresSince, figuresTogether } from '../figures'
import { isStoreOf } from '../people/belonging'
import { levelNames, levelOf } from './levels'

/** Days for which a product is a new one. */
const daysNew = 30

export async function companyStores(
  db: Db,
  companyId: string,
  { level, ...wish }: PageWish & { level: string },
): Promise<LowerStore[]> {
  await levelOf(db, companyId, 'stores', level)
  const { limit, skipped } = placeOf(wish)
  // The left joins keep shops that have no `lowerStore` row, or whose staff member isn't with this
  // company: the time then falls back to that of the account, the staff name to an empty one. The
  // id as last order settles equal times, so that pages don't overlap.
  const rows = await db
    .select({ store: account, since: lowerStore.createTime, staffName: staffMember.name })
    .from(account)
    .leftJoin(lowerStore, eq(lowerStore.userId, account.id))
    .leftJoin(
      staffMember,
      and(eq(staffMember.userId, lowerStore.staffId), eq(staffMember.companyId, companyId)),
    )
    .where(and(eq(account.companyId, companyId), eq(account.sysLevel, level)))
    .orderBy(desc(sql`coalesce(${lowerStore.createTime}, ${account.createTime})`), account.id)
    .limit(limit)
    .offset(skipped)
  const ids = rows.map(({ store }) => store.id)
  const figures = await figuresSince(db, ids, { all: '', lately: daysAgo(daysNew) })
  // Figures are sums of changes and may fall below zero: 2 products more and 5 fewer within the 30
  // days give -3, which shows as 0 new ones.
  return rows.map(({ store, since, staffName }) => ({
    id: store.id,
    name: store.name,
    head: store.head,
    createTime: timeText(since ?? store.createTime),
    newProductNum: Math.max(0, figures(store.id).lately.products),
    productNum: figures(store.id).all.products,
    staffName: staffName ?? '',
  }))
}

/** A shop that stands below the company at one of its levels. */
async function storeOf(db: Db, companyId: string, userId: string) {
  // The lock makes a move and a release of the same shop come one after the other, so neither
  // works on a level or company that the other is just changing.
  const [row] = await db
    .select()
    .from(account)
    .where(and(eq(account.id, userId), isStoreOf(companyId)))
    .for('update')
  // A shop of another company and an id that doesn't exist get the same answer, since the query
  // finds no row for either.
  return found(row, '该店铺已不是您的下级店铺')
}

export async function moveStore(db: Db, companyId: string, userId: string, level: string) {
  const { sysLevel } = await storeOf(db, companyId, userId)
  const { name: levelName, discount } = await levelOf(db, companyId, 'stores', level)
  // Asking for the level that the shop already has ends before any write, so a repeated request
  // sends no second notice.
  if (sysLevel === level) return
  await become(db, userId, 'store', { upperId: companyId, companyId, level })
  const { name } = await readAccount(db, companyId)
  // The discount goes into the text as it is: with 8 the shop reads 按8折计算.
  const message = `${name}已将您的店铺调整为${levelName}，进货价格按${discount}折计算`
  await notify(db, userId, 'news', '您的店铺等级已调整', { aboutId: companyId, message })
}

/** The store goes on as a shop of its own, and older invitations of this company don't admit it. */
export async function releaseStore(db: Db, companyId: string, userId: string) {
  // Called for its check and its lock; the row itself isn't needed.
  await storeOf(db, companyId, userId)
  // Emptying `staffId` takes the shop out of the list of whoever brought it, because
  // `broughtStores` matches on that column. The row stays, with the moment of release as its time.
  const since = { companyId, staffId: '', createTime: now() }
  await db
    .insert(lowerStore)
    .values({ ...since, userId })
    .onConflictDoUpdate({ target: lowerStore.userId, set: since })
  const { createTime } = since
  // One row for each pair of company and shop: a second release overwrites the time of the first,
  // so the latest one counts against invitations.
  await db
    .insert(storeRelease)
    .values({ companyId, userId, createTime })
    .onConflictDoUpdate({
      target: [storeRelease.companyId, storeRelease.userId],
      set: { createTime },
    })
  await become(db, userId, 'seller')
  const { name } = await readAccount(db, companyId)
  await notify(db, userId, 'news', '您的店铺已不再是下级店铺', {
    aboutId: companyId,
    message: `${name}已将您的店铺移出，进货价格不再按原等级计算`,
  })
}

/**
 * The same text answers an unknown code, an inviter who has left, a level that is gone and a shop
 * released since.
 */
const isVoid = '邀请已失效，请联系邀请人'

/**
 * `staffId` is the staff member who brought the shop. Left out, it becomes empty, and the shop
 * appears in nobody's list of brought stores.
 */
interface Joining {
  companyId: string
  level: string
  staffId?: string
}

/** A shop comes below a company; its goods and orders stay its own. */
async function attach(db: Db, userId: string, { companyId, level, staffId = '' }: Joining) {
  const { name } = await levelOf(db, companyId, 'stores', level)
  // Locked before the check, so the kind of account that is judged below is still the same when
  // `become` changes it.
  const [row] = await db.select().from(account).where(eq(account.id, userId)).for('update')
  const store = found(row, '账号不存在')
  const refusal = refusalOf(personOf(store).kind, 'joinCompany')
  if (refusal) refuse(refusal)
  const since = { companyId, staffId, createTime: now() }
  // The conflict target is the shop alone, so it has one row at most: joining another company
  // replaces the company, staff member and time of the earlier one.
  await db
    .insert(lowerStore)
    .values({ ...since, userId })
    .onConflictDoUpdate({ target: lowerStore.userId, set: since })
  await become(db, userId, 'store', { upperId: companyId, companyId, level })
  return { name: store.name, phone: store.phone, levelStr: name }
}

/** Only with the code that its owner got: nobody else may put somebody's shop below a company. */
export async function addCompanyStore(
  db: Db,
  companyId: string,
  { phone, code, level }: { phone: string; code: string; level: string },
) {
  // An unknown phone is no refusal: the answer is `state: true` with an empty name, given before a
  // code is asked for or used. With `state: false` come the name, phone and level of the shop just
  // attached.
  const store = await accountByPhone(db, phone)
  if (!store) return { state: true, name: '', phone, levelStr: '' }
  if (!code.trim()) refuse('请输入验证码')
  // Comes before `attach`, so no shop is touched until the code for this phone and this company
  // has been accepted.
  await useCode(db, phone, '4', code, companyId)
  return { state: false, ...(await attach(db, store.id, { companyId, level })) }
}

/**
 * The code is the first 12 hex digits of a random UUID. Its fixed version digit is the 13th, so
 * all 48 bits are random. The lookup compares exactly, which makes the upper case part of the
 * code.
 */
export async function invite(db: Db, caller: Caller, levelCode: string) {
  const { userId, shopId: companyId } = caller
  await levelOf(db, companyId, 'stores', levelCode)
  // Nobody may guess it: a code opens a company's prices.
  const code = crypto.randomUUID().replaceAll('-', '').slice(0, 12).toUpperCase()
  // The writer is kept beside the company, because `invitationWith` checks on each use whether the
  // two still belong together.
  const invitation = { code, companyId, userId, levelCode, createTime: now() }
  await db.insert(storeInvitation).values(invitation)
  return code
}

/** An invitation holds as long as who wrote it speaks for the company, and the level is in use. */
async function invitationWith(db: Db, code: string) {
  const [row] = await db.select().from(storeInvitation).where(eq(storeInvitation.code, code))
  const invitation = found(row, isVoid)
  const inviter = personOf(await readAccount(db, invitation.userId))
  const company = personOf(await readAccount(db, invitation.companyId))
  // For staff `shopId` is the company they work for now, so what they wrote lapses once they
  // leave, without anybody deleting it. The company must also still be of a kind that may act as
  // one.
  if (inviter.shopId !== company.userId || !may(company.kind, 'company')) refuse(isVoid)
  // Asked as a list of one code; a missing or empty name means that the level can't be joined any
  // more.
  const levels = await levelNames(db, company.userId, [invitation.levelCode])
  if (!levels.get(invitation.levelCode)) refuse(isVoid)
  // An invitation written by the company itself credits no staff member.
  return { ...invitation, staffId: inviter.kind === 'staff' ? inviter.userId : '' }
}

/**
 * Shows an invitation without using it up. Name and discount are those of the level today, not of
 * the day on which the code was written.
 */
export async function readInvitation(db: Db, code: string): Promise<StoreInvitation> {
  const { companyId, levelCode } = await invitationWith(db, code)
  const level = await levelOf(db, companyId, 'stores', levelCode)
  const { name, head } = await readAccount(db, companyId)
  return { companyId, name, head, levelName: level.name, discount: level.discount }
}

export async function acceptInvitation(db: Db, caller: Caller, code: string) {
  const { companyId, levelCode: level, staffId, createTime } = await invitationWith(db, code)
  const store = await readAccount(db, caller.userId)
  // Opening the same invitation twice ends here, without a write or a notice. One for another
  // level of the same company goes on.
  if (store.companyId === companyId && store.sysLevel === level) return
  // Matches a release later than the invitation: a code written at 10:00 is void for a shop
  // released at 10:05, while one written at 10:06 admits it again.
  const released = and(
    eq(storeRelease.userId, caller.userId),
    eq(storeRelease.companyId, companyId),
    gt(storeRelease.createTime, createTime),
  )
  // Releases matter only to a shop that is outside now. One that has come back meanwhile, say by a
  // phone code, isn't held up by its old release.
  if (store.companyId !== companyId && (await db.$count(storeRelease, released))) refuse(isVoid)
  const { name } = await attach(db, caller.userId, { companyId, level, staffId })
  const about = { aboutId: caller.userId, message: `${name}已通过邀请成为您的下级店铺` }
  await notify(db, companyId, 'news', '新的下级店铺', about)
}

/** The stores that one of the staff has brought, as long as they stay. */
const broughtBy = (staffId: string) =>
  and(eq(lowerStore.staffId, staffId), sql`${lowerStore.staffId} <> ''`)

/**
 * Tied to the caller's present company too, so shops brought to a former employer don't show. An
 * empty `level` yields undefined, which `and` leaves out, so that shops of all levels are listed.
 */
export async function broughtStores(
  db: Db,
  caller: Caller,
  { queryKey, level, ...wish }: PageWish & { queryKey: string; level: string },
): Promise<StaffInvitee[]> {
  const { limit, skipped } = placeOf(wish)
  const rows = await db
    .select({ store: account, since: lowerStore.createTime })
    .from(lowerStore)
    .innerJoin(account, eq(account.id, lowerStore.userId))
    .where(
      and(
        broughtBy(caller.userId),
        eq(lowerStore.companyId, caller.shopId),
        level ? eq(account.sysLevel, level) : undefined,
        holdsAll(account.name, queryKey),
      ),
    )
    .orderBy(desc(lowerStore.createTime), lowerStore.userId)
    .limit(limit)
    .offset(skipped)
  // Each level is asked for once: twenty shops on three levels need three names. A level without a
  // name shows as empty text.
  const codes = [...new Set(rows.map(({ store }) => store.sysLevel))]
  const names = await levelNames(db, caller.shopId, codes)
  return rows.map(({ store, since }) => ({
    id: store.id,
    head: store.head,
    name: store.name,
    levelStr: names.get(store.sysLevel) ?? '',
    createTime: timeText(since),
  }))
}

/** The mall orders of shops that go on; what ended is counted. */
const goingOn = (inShops: SQL) =>
  and(
    inShops,
    eq(orderParcel.side, 'mall'),
    isOneOf(orderParcel.state, statesIn(mallStates, 'unpaid', 'unsent', 'travelling')),
  )

/** The mall orders that shops ever took. */
async function ordersOf(db: Db, shopIds: string[]) {
  // Without shops there is nothing to query, and whichever id is asked for gets 0.
  if (!shopIds.length) return () => 0
  const open = await db
    .select({ shopId: orderParcel.supplierId, num: sql<number>`count(*)::int` })
    .from(orderParcel)
    .where(goingOn(inArray(orderParcel.supplierId, shopIds)))
    .groupBy(orderParcel.supplierId)
  // Shops without open orders have no group in the reply and so no entry here; the sum below takes
  // them as 0.
  const going = new Map(open.map(({ shopId, num }) => [shopId, num]))
  const figures = await figuresSince(db, shopIds, { all: '' })
  // Open orders are counted from their rows, ended ones from the figures: 3 open and 40 ended give
  // 43. An order therefore has to enter `endedSales` just when it leaves the open states, or it
  // would be missed or counted twice.
  return (shopId: string) => (going.get(shopId) ?? 0) + figures(shopId).all.endedSales
}

export async function lowerShops(
  db: Db,
  companyId: string,
  { queryKey, ...wish }: PageWish & { queryKey: string },
) {
  const { limit, skipped } = placeOf(wish)
  const which = and(isStoreOf(companyId), holdsAll(account.name, queryKey))
  // Reads one row more than the page holds. With a limit of 10, an eleventh row proves that there
  // is a next page and is cut off before figures are asked for.
  const rows = await db
    .select({ id: account.id, name: account.name, phone: account.phone })
    .from(account)
    .where(which)
    .orderBy(desc(account.createTime), account.id)
    .limit(limit + 1)
    .offset(skipped)
  const shown = rows.slice(0, limit)
  const ids = shown.map(({ id }) => id)
  const orders = await ordersOf(db, ids)
  const figures = await figuresSince(db, ids, { all: '' })
  // `count` covers all matches of the filter, not just this page.
  return {
    list: shown.map((shop): LowerShop => {
      return { ...shop, orderNum: orders(shop.id), upNum: figures(shop.id).all.products }
    }),
    count: await db.$count(account, which),
    nextPage: rows.length > limit,
  }
}

export async function allLowerOrders(db: Db, companyId: string) {
  // Used twice: awaited for the ids, and put unrun into the count below as a subquery.
  const shops = db.select({ id: account.id }).from(account).where(isStoreOf(companyId))
  const ids = (await shops).map(({ id }) => id)
  // Gives one sum for all these shops together; without shops it is all zeros.
  const { all } = await figuresTogether(db, ids, { all: '' })
  return (
    (await db.$count(orderParcel, goingOn(inArray(orderParcel.supplierId, shops)))) + all.endedSales
  )
}

/** Refuses whoever asks about a shop that isn't theirs. */
export async function checkBelow(db: Db, companyId: string, userId: string) {
  // Takes no lock, so the answer holds for this moment; changes go through `storeOf` instead.
  const there = await db.$count(account, and(isStoreOf(companyId), eq(account.id, userId)))
  if (!there) refuse('该店铺不是您的下级店铺')
}

onErase('lowerStores', {
  async close(db, userId) {
    // The company is read before `become` makes the shop independent, as the notice at the end
    // still needs to know whom to tell.
    const { kind, companyId } = await lockedPerson(db, userId)
    if (kind !== 'store') return
    await become(db, userId, 'seller')
    await db.delete(lowerStore).where(eq(lowerStore.userId, userId))
    const { name } = await readAccount(db, userId)
    const about = { aboutId: userId, message: `${name}已注销账号，不再是您的下级店铺` }
    await notify(db, companyId, 'news', '下级店铺已离开', about)
  },
  owns: [lowerStore, storeInvitation, storeRelease],
})
