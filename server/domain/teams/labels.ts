import { and, eq, sql } from 'drizzle-orm'
import type { TeamLabel } from '@contract/families/teamApi'
import { labelStates } from '@contract/rules/group'
import type { Caller } from '../../context'
import { readRows, type Db } from '../../db/connection'
import { teamLabel, teamPost } from '../../db/schema'
import { newId } from '../../ids'
import { refuse } from '../../refusal'
import { isKeeper, memberOf } from '../chat/who'
import { labelIn } from './posts'

/** The categories of a team in the order in which they were made. */
export async function labelsOf(db: Db, caller: Caller, teamId: string) {
  const { role } = await memberOf(db, caller, teamId)
  const list = await readRows<TeamLabel>(
    db,
    sql`
    select ${teamLabel.id} as "teamLabelId", ${teamLabel.name} as "labelName",
      case when ${teamLabel.paused} then ${labelStates.paused} else ${labelStates.inUse} end as state,
      coalesce(under.num, 0) as num
    from ${teamLabel} left join (
      select ${teamPost.labelId} as label_id, count(*)::int as num from ${teamPost}
      where ${teamPost.teamId} = ${teamId} and ${teamPost.shown} group by ${teamPost.labelId}
    ) under on under.label_id = ${teamLabel.id}
    where ${teamLabel.teamId} = ${teamId} order by ${teamLabel.id}::bigint`,
  )
  return { list, role }
}

async function checkKeeper(db: Db, caller: Caller, teamId: string) {
  if (!isKeeper(await memberOf(db, caller, teamId))) refuse('您没有权限进行此操作')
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
  await checkKeeper(db, caller, teamId)
  const name = labelName.trim()
  if (!teamLabelId) {
    await db.insert(teamLabel).values({ id: newId(), teamId, name })
    return
  }
  await labelIn(db, teamId, teamLabelId)
  await db.update(teamLabel).set({ name }).where(eq(teamLabel.id, teamLabelId))
}

export async function pauseLabel(
  db: Db,
  caller: Caller,
  { teamId, teamLabelId, paused }: { teamId: string; teamLabelId: string; paused: boolean },
) {
  await checkKeeper(db, caller, teamId)
  await labelIn(db, teamId, teamLabelId)
  await db.update(teamLabel).set({ paused }).where(eq(teamLabel.id, teamLabelId))
}

/** Posts under a deleted label stay in the team without one. */
export async function deleteLabel(db: Db, caller: Caller, teamId: string, labelId: string) {
  await checkKeeper(db, caller, teamId)
  await db.delete(teamLabel).where(and(eq(teamLabel.id, labelId), eq(teamLabel.teamId, teamId)))
  await db
    .update(teamPost)
    .set({ labelId: '' })
    .where(and(eq(teamPost.labelId, labelId), eq(teamPost.teamId, teamId)))
}
