import { sql, type SQL } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import { toCents, yuan } from '@contract/rules/money'
import { levelPrice } from '@contract/rules/price'
import { postPrices } from '@contract/rules/postPrices'
import { audiences, shelfStates, shownCodes } from '@contract/rules/shelf'
import type { PostPriceLine } from '@contract/families/productAlbumApi'
import { isOneOf } from '../../db/lists'
import { given } from '../../db/prepared'
import {
  account,
  audience,
  chatMember,
  follow,
  friendGroup,
  post,
  relation,
  teamPost,
} from '../../db/schema'
import { employerOf, levelDiscount } from '../people/belonging'

const viewer = given('userId')

/** Posts that their album shows, and those that their owner has taken off it. */
export const isInAlbum = isOneOf(post.state, shownCodes)
export const isOffShelf = sql`${post.state} = ${sql.raw(`'${shelfStates.off}'`)}`

/** The viewer's relation to the owner of an audience. Join both wherever `sees` or `pricesOpen` are asked. */
export const ofRelation = sql`${relation.ownerId} = ${audience.ownerId} and ${relation.userId} = ${viewer}`
export const ofFollow = sql`${follow.followedId} = ${audience.ownerId} and ${follow.followerId} = ${viewer}`
export const bond = sql`
  left join ${relation} on ${ofRelation} left join ${follow} on ${ofFollow}`

const fanGroup = sql`coalesce(nullif(${relation.fanGroupId}, ''), ${audience.ownerId})`
const isFan = sql`${follow.followerId} is not null`

/**
 * Whether the viewer may see the posts of an audience: the one answer for lists, details, carts and
 * whatever else shows posts. Strangers see what is public; who was shut out gains nothing by leaving.
 */
export const sees: SQL = sql`(${audience.ownerId} = ${viewer} or ${relation.shutOut} is not true and (
  ${isOneOf(audience.kind, [audiences.everybody])} or ${isFan} and case
    when ${audience.members} && array[${viewer}, ${fanGroup}]
    then ${isOneOf(audience.kind, [audiences.some])}
    else ${isOneOf(audience.kind, [audiences.others])} end))`

/** The company for which the viewer works, if for any. */
const employer = sql`(select ${employerOf()} from ${account} where ${account.id} = ${viewer})`

const inTeamOfViewer = (which: SQL) => sql`exists (
  select 1 from ${teamPost} join ${chatMember} on ${chatMember.chatId} = ${teamPost.teamId}
  where ${teamPost.postId} = ${post.id} and ${which}
    and (${chatMember.userId} = ${viewer} or ${chatMember.userId} = ${employer}))`

/** Whoever brings a post into a team shows it to all its members; staff are there for their company. */
export const inOwnTeam = inTeamOfViewer(sql`true`)

/** The viewer's own wishes about the owner of an audience. */
const wish = alias(relation, 'wish')

/**
 * Whether albums show them to the viewer, who may not want to see somebody's posts. One that was
 * kept, bought or sent still opens.
 */
export const shows: SQL = sql`(${sees} and not exists (select 1 from ${relation} ${wish}
  where ${wish.ownerId} = ${viewer} and ${wish.userId} = ${audience.ownerId} and ${wish.muted}))`

/**
 * The codes of the prices that the viewer may know: those of their group, and of these the tag price
 * alone for who doesn't follow.
 */
const pricesOpen = sql<number[]>`case
  when ${audience.ownerId} = ${viewer} then array[${sql.raw(postPrices.map(({ code }) => code).join())}]
  else array(
    select code from unnest(coalesce(
      (select ${friendGroup.codes} from ${friendGroup} where ${friendGroup.id} = ${fanGroup}),
      (select ${friendGroup.codes} from ${friendGroup} where ${friendGroup.id} = ${audience.ownerId}),
      array[1])) code
    where ${isFan} or code = 1 order by code)
  end`

/** The prices of a post that is shown in a team alone may have been left out there. */
export const pricesOfPost = sql<
  number[]
>`case when ${sees} or ${inTeamOfViewer(sql`${teamPost.priced}`)} then ${pricesOpen} else '{}' end`

/** The discount of the viewer's level at a company, in tenths of the tag price; "" for none. */
export const levelOpen = levelDiscount(audience.ownerId, viewer)

/** The prices of a post that a viewer may know. */
interface KnownPrices {
  codes: number[]
  tenths: string
  post: { customName: string }
}

/**
 * The prices of a post or of one of its sizes that somebody may know. None is ever 0: what has no
 * price isn't for sale. `pieces` of a pack are told with what they cost together.
 */
export function priceLines(prices: number[], known: KnownPrices, pieces = 0): PostPriceLine[] {
  const { codes, tenths } = known
  const lines = postPrices
    .filter(({ code }) => codes.includes(code) && prices[code - 1]! > 0)
    .map(({ code, field, name }) => ({
      name: field === 'customPrice' ? known.post.customName : name,
      cents: prices[code - 1]!,
    }))
  const level = toCents(tenths) ? toCents(levelPrice(yuan(prices[0]), tenths), 0) : 0
  if (level && lines.length && level < lines.at(-1)!.cents)
    lines.push({ name: '专享价', cents: level })
  return lines.map(({ name, cents }) => {
    const line = { name, price: yuan(cents) }
    return pieces ? { ...line, num: pieces, allPrice: yuan(cents * pieces) } : line
  })
}

/** The price of one piece for whom these lines are; undefined where it isn't for sale to them. */
export const paidOf = (lines: PostPriceLine[]) => toCents(lines.at(-1)?.price)
