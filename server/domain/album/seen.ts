import { sql, type SQL } from 'drizzle-orm'
import { toCents, yuan } from '@contract/rules/money'
import { levelPrice } from '@contract/rules/price'
import { postPrices } from '@contract/rules/postPrices'
import type { PostPriceLine } from '@contract/families/productAlbumApi'
import { given } from '../../db/prepared'
import {
  account,
  audience,
  chatMember,
  companyLevel,
  follow,
  friendGroup,
  post,
  priceApplication,
  relation,
  teamPost,
} from '../../db/schema'

const viewer = given('userId')

/** The viewer's relation to the owner of an audience. Join both wherever `sees` or `pricesOpen` are asked. */
export const ofRelation = sql`${relation.ownerId} = ${audience.ownerId} and ${relation.userId} = ${viewer}`
export const ofFollow = sql`${follow.followedId} = ${audience.ownerId} and ${follow.followerId} = ${viewer}`
export const bond = sql`
  left join ${relation} on ${ofRelation} left join ${follow} on ${ofFollow}`

const ownGroup = sql`coalesce(nullif(${relation.fanGroupId}, ''), ${audience.ownerId})`
const isFan = sql`${follow.followerId} is not null`

/**
 * Whether the viewer may see the posts of an audience: the one answer for lists, details, carts and
 * whatever else shows posts. Strangers see what is public; who was shut out gains nothing by leaving.
 */
export const sees: SQL = sql`(${audience.ownerId} = ${viewer} or ${relation.shutOut} is not true and (
  ${audience.kind} = '0' or ${isFan} and ${audience.kind} =
    case when ${audience.members} && array[${viewer}, ${ownGroup}] then '2' else '3' end))`

const ownTeam = (which: SQL) => sql`exists (
  select 1 from ${teamPost} join ${chatMember} on ${chatMember.chatId} = ${teamPost.teamId}
  where ${teamPost.postId} = ${post.id} and ${which} and (${chatMember.userId} = ${viewer} or ${chatMember.userId} =
    (select ${account.companyId} from ${account} where ${account.id} = ${viewer} and ${account.sysLevel} = '88')))`

/** Whoever brings a post into a team shows it to all its members; staff are there for their company. */
export const inOwnTeam = ownTeam(sql`true`)

/**
 * Whether albums show them to the viewer, who may not want to see somebody's posts. One that was
 * kept, bought or sent still opens.
 */
export const shows: SQL = sql`(${sees} and not exists (select 1 from ${relation} mine
  where mine.owner_id = ${viewer} and mine.user_id = ${audience.ownerId} and mine.muted))`

/**
 * The codes of the prices that the viewer may know: those of their group, and of these the tag price
 * alone for who doesn't follow.
 */
export const pricesOpen = sql<number[]>`case
  when ${audience.ownerId} = ${viewer} then array[${sql.raw(postPrices.map(({ code }) => code).join())}]
  else array(
    select code from unnest(coalesce(
      (select ${friendGroup.codes} from ${friendGroup} where ${friendGroup.id} = ${ownGroup}),
      (select ${friendGroup.codes} from ${friendGroup} where ${friendGroup.id} = ${audience.ownerId}),
      array[1])) code
    where ${isFan} or code = 1 order by code)
  end`

/** The same for a post: one that is shown in a team alone may have been brought there without its prices. */
export const pricesOfPost = sql<
  number[]
>`case when ${sees} or ${ownTeam(sql`${teamPost.priced}`)} then ${pricesOpen} else '{}' end`

/** The discount of the viewer's level at a company, in tenths of the tag price; "" for none. */
export const levelOpen = sql<string>`coalesce((
  select ${companyLevel.discount} from ${companyLevel}
  where ${companyLevel.companyId} = ${audience.ownerId} and ${companyLevel.levelCode} = coalesce(
    (select own.sys_level from ${account} own
      where own.id = ${viewer} and own.company_id = ${audience.ownerId}),
    (select ${priceApplication.levelCode} from ${priceApplication}
      where ${priceApplication.companyId} = ${audience.ownerId}
        and ${priceApplication.userId} = ${viewer} and ${priceApplication.state} = 'granted'))), '')`

/** What a viewer may know of the prices of a post. */
export interface KnownPrices {
  codes: number[]
  tenths: string
  post: { customName: string }
}

/**
 * The prices of a post or of one of its sizes that somebody may know. None is ever 0: what has no
 * price isn't for sale. `pieces` of a pack are told with what they cost together.
 */
export function priceLines(
  prices: number[],
  { codes, tenths, post }: KnownPrices,
  pieces = 0,
): PostPriceLine[] {
  const known = postPrices
    .filter(({ code }) => codes.includes(code) && prices[code - 1]! > 0)
    .map(({ code, field, name }) => {
      return { name: field === 'customPrice' ? post.customName : name, cents: prices[code - 1]! }
    })
  const level = toCents(tenths) ? toCents(levelPrice(yuan(prices[0]), tenths), 0) : 0
  if (level && known.length && level < known.at(-1)!.cents)
    known.push({ name: '专享价', cents: level })
  return known.map(({ name, cents }) => {
    const line = { name, price: yuan(cents) }
    return pieces ? { ...line, num: pieces, allPrice: yuan(cents * pieces) } : line
  })
}

/** What somebody pays for one piece; undefined where it isn't for sale to them. */
export const paidOf = (lines: PostPriceLine[]) => toCents(lines.at(-1)?.price)
