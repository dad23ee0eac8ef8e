/*
 * Lists the followers of a shop, either all or those with a birthday today, for the screen and for
 * a spreadsheet. Both come from followersOf, which joins follows to accounts, takes one page and
 * passes each phone number through the function from phonesOf. The total is counted apart from the
 * page: from the shop's figures for all followers, by a query for birthdays.
 */
import { and, count, desc, eq, sql } from 'drizzle-orm'
import type { ShopMember } from '@contract/families/shoppingMall/visitors'
import { dayText, now } from '../../clock'
import type { Db } from '../../db/connection'
import { whole, wholeList, type PageWish } from '../../db/lists'
import { account, follow } from '../../db/schema'
import { figuresSince } from '../figures'
import { contactPhone, phonesOf } from '../people/phones'

/** Month and day. */
const birthday = sql`right(${account.birthday}, 5)`

interface MemberWish extends PageWish {
  /** Members whose birthday it is today, no others. */
  today: boolean
}
/**
 * Shared by the list and countToday, so that the page and its total follow the same rule. Only
 * month and day are compared, '03-08' with '03-08', and accounts without a birthday are left out.
 */
const wanted = (shopId: string, today: boolean) =>
  and(
    eq(follow.followedId, shopId),
    today ? sql`${account.birthday} <> '' and ${birthday} = ${dayText(now()).slice(5)}` : undefined,
  )

/** The followers of a shop, the newest first, and how many they are. */
export async function followersOf(
  db: Db,
  shopId: string,
  { today, limit = 10, offset = 1 }: MemberWish,
): Promise<{ total: number; list: ShopMember[] }> {
  // The follower's id settles the order of follows from the same moment, so pages neither repeat
  // nor skip somebody. The offset is a page number from 1: page 3 at 10 a page skips 20 rows.
  const rows = await db
    .select({
      person: account,
      createTime: follow.createTime,
      telephone: contactPhone(shopId),
    })
    .from(follow)
    .innerJoin(account, eq(account.id, follow.followerId))
    .where(wanted(shopId, today))
    .orderBy(desc(follow.createTime), desc(follow.followerId))
    .limit(limit)
    .offset((offset - 1) * limit)
  const shown = await phonesOf(db, shopId)
  return {
    total: today ? await countToday(db, shopId) : await countAll(db, shopId),
    list: rows.map(({ person, createTime, telephone }) => ({
      userId: person.id,
      name: person.name,
      sex: person.sex,
      birthday: person.birthday,
      createTime: dayText(createTime),
      phone: shown(telephone),
    })),
  }
}

const countAll = async (db: Db, shopId: string) =>
  (await figuresSince(db, [shopId], { all: '' }))(shopId).all.fans

async function countToday(db: Db, shopId: string) {
  // A count without grouping yields one row even when nobody matches, so the row is there and num
  // is 0.
  const [row] = await db
    .select({ num: count() })
    .from(follow)
    .innerJoin(account, eq(account.id, follow.followerId))
    .where(wanted(shopId, true))
  return row!.num
}

/** As a spreadsheet, whatever page was on the screen. */
export async function memberSheet(db: Db, shopId: string, today: boolean) {
  const { list } = await followersOf(db, shopId, wholeList({ today }))
  const heads = ['姓名', '性别', '生日时间', '加入时间', '电话号码']
  // The cells must keep the order of the heads above.
  const rows = whole(list, '无法一次导出').map((one) => [
    one.name,
    one.sex,
    one.birthday,
    one.createTime,
    one.phone,
  ])
  return { name: '会员生日', rows: [heads, ...rows] }
}
