import { sql } from 'drizzle-orm'
import { bare } from '../../db/columns'
import type { Db } from '../../db/connection'
import { post } from '../../db/schema'

/**
 * Copies used to learn the pictures of their source without its watermarks, and handed them on to copies
 * of their own. These give way to what the nearest source shows.
 */
export const forgetBarePictures = (db: Db) =>
  db.execute(sql`
    with recursive line as (
      select ${post.id}, ${post.sourceProductId} as source, 1 as distance from ${post}
      where ${post.mayKnowBare} and ${post.sourceUserId} <> ''
      union all
      select line.id, ${post.sourceProductId}, distance + 1 from line join ${post} on ${post.id} = line.source
      where ${post.sourceUserId} <> ''
    ), covered as (
      select distinct on (line.id, picture) line.id, picture, ${post.images} ->> (at - 1)::int as shown
      from line join ${post} on ${post.id} = line.source
        cross join jsonb_array_elements_text(${post.originals}) with ordinality as own (picture, at)
      order by line.id, picture, distance
    )
    update ${post} set ${bare(post.mayKnowBare)} = false, ${bare(post.originals)} = (
      select coalesce(jsonb_agg(coalesce(covered.shown, own.picture) order by own.at), '[]')
      from jsonb_array_elements_text(${post.originals}) with ordinality as own (picture, at)
        left join covered on covered.id = ${post.id} and covered.picture = own.picture)
    where ${post.mayKnowBare} and ${post.sourceUserId} <> ''`)
