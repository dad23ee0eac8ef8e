import { eq, sql } from 'drizzle-orm'
import { now } from '../../clock'
import { readRows, type Db } from '../../db/connection'
import { post } from '../../db/schema'
import { handOverOnMall } from '../album/onMall'
import { placePosts } from '../album/places'

/**
 * Own posts that are on the shelf more than once, since teams got copies of them, each with the one that
 * stays: the first of them that is there.
 */
const shownTwice = sql`
  with recursive copy as (
    select id, source_product_id as source from post where source_user_id = owner_id
  ), line as (
    select id, source as root from copy
    union select line.id, copy.source from line join copy on copy.id = line.root
  ), family as (
    select id, root from line where root not in (select id from copy)
    union select root, root from line where root not in (select id from copy)
  )
  select id, first_value(id) over (partition by root order by id::bigint) as kept
  from family join post using (id) where deleted_time is null and state in ('1', '2')`

/**
 * Teams used to get a copy of an own post, which customers saw beside it with a stock of its own. The
 * places of such doubles go over to the post, and they go off the shelf. No own post has a source
 * afterwards, so that one which its seller puts back on the shelf stays there.
 */
export async function endDoubles(db: Db) {
  const shown = await readRows<{ id: string; kept: string }>(db, shownTwice)
  for (const { id, kept } of shown) {
    if (id === kept) continue
    await handOverPlaces(db, id, kept)
    await handOverOnMall(db, id, kept)
    await db.update(post).set({ state: '0', shelfTime: now() }).where(eq(post.id, id))
  }
  await db
    .update(post)
    .set({ sourceUserId: '', sourceProductId: '' })
    .where(eq(post.sourceUserId, post.ownerId))
  await placePosts(
    db,
    shown.map(({ id }) => id),
  )
}

/** With all that was said there, and with the copies that others took. */
async function handOverPlaces(db: Db, left: string, kept: string) {
  await db.execute(sql`update team_post t set post_id = ${kept} where post_id = ${left}
    and not exists (select from team_post o where o.team_id = t.team_id and o.post_id = ${kept})`)
  // Where the kept one stood already, two places become one.
  const both = sql`team_post t join team_post o on o.team_id = t.team_id and o.post_id = ${kept}`
  await db.execute(sql`update team_post k set essence = k.essence or t.essence,
      pinned = k.pinned or t.pinned, priced = k.priced or t.priced,
      label_id = coalesce(nullif(k.label_id, ''), t.label_id)
    from ${both} where t.post_id = ${left} and k.id = o.id`)
  await db.execute(sql`update team_comment c set team_post_id = o.id
    from ${both} where t.post_id = ${left} and c.team_post_id = t.id`)
  await db.execute(sql`insert into team_like (team_post_id, user_id) select o.id, l.user_id
    from ${both} join team_like l on l.team_post_id = t.id where t.post_id = ${left}
    on conflict do nothing`)
  // Whoever receives a team's posts has this one already.
  await db.execute(sql`update post c set source_product_id = ${kept},
      draft_id = case when draft_id = ${`received${left}`} and not exists (select from post o
        where o.owner_id = c.owner_id and o.draft_id = ${`received${kept}`})
      then ${`received${kept}`} else draft_id end
    where source_product_id = ${left} and source_product_id <> '' and source_user_id <> owner_id`)
}
