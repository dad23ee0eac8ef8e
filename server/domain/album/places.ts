import { sql, type SQL } from 'drizzle-orm'
import type { Db } from '../../db/connection'
import { given, preparedSql } from '../../db/prepared'
import { audience, audienceDay, post, postTag, sku, teamPost } from '../../db/schema'

const ids = given('ids')
const isShown = sql`${post.deletedTime} is null and ${post.state} in ('1', '2')`

const forget = preparedSql(sql`delete from ${postTag} where ${postTag.postId} = any(${ids})`)

const tag = preparedSql(sql`
  insert into ${postTag} (audience_id, kind, tag, place, post_id)
  select ${post.audienceId}, kind, tag, ${post.place}, ${post.id} from ${post} cross join lateral (
    select 'category' as kind, unnest(${post.categories}) as tag
    union select ${sku.sizeType}, ${sku.size} from ${sku}
      where ${sku.productId} = ${post.id} and ${sku.size} <> ''
  ) own where ${post.id} = any(${ids}) and ${isShown}`)

const recount = preparedSql(sql`
  with touched as materialized (
    select id, counted_in as before, case when ${isShown} then audience_id else '' end as after,
      to_char(create_time at time zone 'Asia/Shanghai', 'YYYY-MM-DD') as day
    from ${post} where id = any(${ids}) order by id for update
  ), noted as (
    update ${post} set counted_in = after from touched
    where ${post.id} = touched.id and before <> after
  ), moved as materialized (
    select id, day, sum(num)::int as num from (
      select before as id, day, -1 as num from touched union all select after, day, 1 from touched
    ) side where id <> '' group by id, day having sum(num) <> 0
  ), days as (
    insert into ${audienceDay} (audience_id, day, posts) select id, day, num from moved order by id, day
    on conflict (audience_id, day) do update set posts = ${audienceDay.posts} + excluded.posts
  )
  update ${audience} set posts = posts + num
  from (select id, sum(num)::int as num from moved group by id) total
  where ${audience.id} = total.id`)

const inTeams = (which: SQL) => sql`
  update ${teamPost} set shown = ${isShown},
    pieces = case when ${post.isVideo} then 1 else jsonb_array_length(${post.images}) end
  from ${post} where ${post.id} = ${teamPost.postId} and ${which}`
export const placeInTeams = preparedSql(inTeams(sql`${teamPost.postId} = any(${ids})`))
const placeRest = preparedSql(inTeams(sql`${teamPost.shown} is null`))

/** What stands in teams since a version that didn't count it. */
export const placeOldPosts = (db: Db) => placeRest(db, {})

/** Brings lists and counts in step with posts that were written. Whoever writes a post ends with this. */
export async function placePosts(db: Db, posts: string[]) {
  if (!posts.length) return
  const values = { ids: posts }
  await forget(db, values)
  await tag(db, values)
  await recount(db, values)
  await placeInTeams(db, values)
}
