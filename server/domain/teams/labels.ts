import { and, eq, sql } from 'drizzle-orm'
import type { TeamLabel } from '@contract/families/teamApi'
import type { Caller } from '../../context'
import { readRows, type Db } from '../../db/connection'
import { teamLabel, teamPost } from '../../db/schema'
import { newId } from '../../ids'
import { refuse } from '../../refusal'
import { memberOf } from '../chat/who'
import { labelIn } from './posts'

/** The categories of a team in the order in which they were made. */
export async function labelsOf(db: Db, caller: Caller, teamId: string) {
  const { role } = await memberOf(db, caller, teamId)
  const rows = await readRows<TeamLabel>(
    db,
    sql`
    select l.id as "teamLabelId", l.name as "labelName", case when l.paused then '2' else '1' end as state,
      coalesce(under.num, 0) as num
    from team_label l left join (
      select label_id, count(*)::int as num from team_post where team_id = ${teamId} and shown
      group by label_id
    ) under on under.label_id = l.id
    where l.team_id = ${teamId} order by l.id::bigint`,
  )
  return { list: rows, role }
}

async function keeperOf(db: Db, caller: Caller, teamId: string) {
  const { role } = await memberOf(db, caller, teamId)
  if (role === '0') refuse('您没有权限进行此操作')
}

/** Makes a label, or gives one another name. */
export async function nameLabel(
  db: Db,
  caller: Caller,
  {
    teamId,
    labelName,
    teamLabelId = '',
  }: Record<'teamId' | 'labelName', string> & { teamLabelId?: string },
) {
  await keeperOf(db, caller, teamId)
  const name = labelName.trim()
  if (!teamLabelId) return void (await db.insert(teamLabel).values({ id: newId(), teamId, name }))
  await labelIn(db, teamId, teamLabelId)
  await db.update(teamLabel).set({ name }).where(eq(teamLabel.id, teamLabelId))
}

export async function pauseLabel(
  db: Db,
  caller: Caller,
  { teamId, teamLabelId, paused }: { teamId: string; teamLabelId: string; paused: boolean },
) {
  await keeperOf(db, caller, teamId)
  await labelIn(db, teamId, teamLabelId)
  await db.update(teamLabel).set({ paused }).where(eq(teamLabel.id, teamLabelId))
}

/** Its posts stay in the team without a label. */
export async function deleteLabel(db: Db, caller: Caller, teamId: string, labelId: string) {
  await keeperOf(db, caller, teamId)
  const own = and(eq(teamLabel.id, labelId), eq(teamLabel.teamId, teamId))
  await db.delete(teamLabel).where(own)
  await db
    .update(teamPost)
    .set({ labelId: '' })
    .where(and(eq(teamPost.labelId, labelId), eq(teamPost.teamId, teamId)))
}
