import { and, eq, ne, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import { shelfStates, shownCodes } from '@contract/rules/shelf'
import { now } from '../../clock'
import { bare, bareList } from '../../db/columns'
import { readRows, type Db } from '../../db/connection'
import { isOneOf } from '../../db/lists'
import { post, teamComment, teamLike, teamPost } from '../../db/schema'
import { handOverOnMall } from '../album/onMall'
import { placePosts } from '../album/places'

/**
 * Own posts that are on the shelf more than once, since teams got copies of them, each with the one that
 * stays: the first of them that is there.
 */
const shownTwice = sql`
  with recursive copy as (
    select ${post.id}, ${post.sourceProductId} as source from ${post}
    where ${post.sourceUserId} = ${post.ownerId}
  ), line as (
    select id, source as root from copy
    union select line.id, copy.source from line join copy on copy.id = line.root
  ), family as (
    select id, root from line where root not in (select id from copy)
    union select root, root from line where root not in (select id from copy)
  )
  select family.id, first_value(family.id) over (partition by root order by family.id::bigint) as kept
  from family join ${post} on ${post.id} = family.id
  where ${post.deletedTime} is null and ${isOneOf(post.state, shownCodes)}`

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
    await db.update(post).set({ state: shelfStates.off, shelfTime: now() }).where(eq(post.id, id))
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

const keptPlace = alias(teamPost, 'kept_place')
const otherPost = alias(post, 'other_post')

/** Hands over the places in teams, with all that was said there, and the copies that others took. */
async function handOverPlaces(db: Db, left: string, kept: string) {
  const isKeptThere = sql`${keptPlace.teamId} = ${teamPost.teamId} and ${keptPlace.postId} = ${kept}`
  const isLeft = eq(teamPost.postId, left)
  await db
    .update(teamPost)
    .set({ postId: kept })
    .where(and(isLeft, sql`not exists (select from ${teamPost} kept_place where ${isKeptThere})`))
  // Two places become one in teams where the kept post stood already.
  await db.execute(sql`update ${teamPost} kept_place set
      ${bare(teamPost.essence)} = ${keptPlace.essence} or ${teamPost.essence},
      ${bare(teamPost.pinned)} = ${keptPlace.pinned} or ${teamPost.pinned},
      ${bare(teamPost.priced)} = ${keptPlace.priced} or ${teamPost.priced},
      ${bare(teamPost.labelId)} = coalesce(nullif(${keptPlace.labelId}, ''), ${teamPost.labelId})
    from ${teamPost} where ${isLeft} and ${isKeptThere}`)
  const both = sql`${teamPost} join ${teamPost} kept_place on ${isKeptThere}`
  await db.execute(sql`update ${teamComment} set ${bare(teamComment.teamPostId)} = ${keptPlace.id}
    from ${both} where ${isLeft} and ${teamComment.teamPostId} = ${teamPost.id}`)
  await db.execute(sql`insert into ${teamLike} (${bareList(teamLike.teamPostId, teamLike.userId)})
    select ${keptPlace.id}, ${teamLike.userId}
    from ${both} join ${teamLike} on ${teamLike.teamPostId} = ${teamPost.id} where ${isLeft}
    on conflict do nothing`)
  // Albums that receive a team's posts have this one already.
  const hasKept = sql`exists (select from ${post} other_post
    where ${otherPost.ownerId} = ${post.ownerId} and ${otherPost.draftId} = ${`received${kept}`})`
  await db
    .update(post)
    .set({
      sourceProductId: kept,
      draftId: sql`case when ${post.draftId} = ${`received${left}`} and not ${hasKept}
        then ${`received${kept}`} else ${post.draftId} end`,
    })
    .where(
      and(
        eq(post.sourceProductId, left),
        sql`${post.sourceProductId} <> ''`,
        ne(post.sourceUserId, post.ownerId),
      ),
    )
}
