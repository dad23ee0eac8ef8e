import { sql, type SQL } from 'drizzle-orm'
import { bare, bareList, brought } from '../../db/columns'
import type { Db } from '../../db/connection'
import { given, preparedSql } from '../../db/prepared'
import { audience, audienceDay, post, postTag, sku, teamPost } from '../../db/schema'
import { isInAlbum } from './seen'

const ids = given('ids')
const isShown = sql`${post.deletedTime} is null and ${isInAlbum}`

const forget = preparedSql(sql`delete from ${postTag} where ${postTag.postId} = any(${ids})`)

const tag = preparedSql(sql`
  insert into ${postTag}
    (${bareList(postTag.audienceId, postTag.kind, postTag.tag, postTag.place, postTag.postId)})
  select ${post.audienceId}, kind, tag, ${post.place}, ${post.id} from ${post} cross join lateral (
    select 'category' as kind, unnest(${post.categories}) as tag
    union select ${sku.sizeType}, ${sku.size} from ${sku}
      where ${sku.productId} = ${post.id} and ${sku.size} <> ''
  ) tags where ${post.id} = any(${ids}) and ${isShown}`)

const dayOfPost = sql`to_char(${post.createTime} at time zone 'Asia/Shanghai', 'YYYY-MM-DD')`

/** By which audience each post was counted, and by which it is to be; "" for none. */
const touched = sql`
  select ${post.id} as id, ${post.countedIn} as before,
    case when ${isShown} then ${post.audienceId} else '' end as after, ${dayOfPost} as day
  from ${post} where ${post.id} = any(${ids}) order by ${post.id} for update`

/** How many posts more, or fewer, each audience has of each day. */
const moved = sql`
  select id, day, sum(num)::int as num from (
    select before as id, day, -1 as num from touched union all select after, day, 1 from touched
  ) side where id <> '' group by id, day having sum(num) <> 0`

const recount = preparedSql(sql`
  with touched as materialized (${touched}), noted as (
    update ${post} set ${bare(post.countedIn)} = after from touched
    where ${post.id} = touched.id and before <> after
  ), moved as materialized (${moved}), days as (
    insert into ${audienceDay} (${bareList(audienceDay.audienceId, audienceDay.day, audienceDay.posts)})
    select id, day, num from moved order by id, day
    on conflict (${bareList(audienceDay.audienceId, audienceDay.day)}) do update
    set ${bare(audienceDay.posts)} = ${audienceDay.posts} + ${brought(audienceDay.posts)}
  )
  update ${audience} set ${bare(audience.posts)} = ${audience.posts} + num
  from (select id, sum(num)::int as num from moved group by id) total
  where ${audience.id} = total.id`)

const placeInTeamsWhere = (which: SQL) => sql`
  update ${teamPost} set ${bare(teamPost.shown)} = ${isShown}, ${bare(teamPost.pieces)} =
    case when ${post.isVideo} then 1 else jsonb_array_length(${post.images}) end
  from ${post} where ${post.id} = ${teamPost.postId} and ${which}`
export const placeInTeams = preparedSql(placeInTeamsWhere(sql`${teamPost.postId} = any(${ids})`))

/** Brings lists and counts in step with posts that were written. Whoever writes a post ends with this. */
export async function placePosts(db: Db, posts: string[]) {
  if (!posts.length) return
  const values = { ids: posts }
  await forget(db, values)
  await tag(db, values)
  await recount(db, values)
  await placeInTeams(db, values)
}
