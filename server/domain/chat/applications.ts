import { and, asc, eq, inArray, notInArray, or } from 'drizzle-orm'
import type { JoinGroupApplication } from '@contract/families/teamChatApi'
import { applicationSteps, paperStates, waitingApplications } from '@contract/rules/application'
import { now, timeText } from '../../clock'
import { personOf, type Caller, type Context } from '../../context'
import type { Db } from '../../db/connection'
import { account, chat, chatMember, groupApplication, team } from '../../db/schema'
import { found, refuse } from '../../refusal'
import { checkHere, readAccount } from '../accounts/accounts'
import { onErase } from '../accounts/leaving'
import { stepAll } from '../steps'
import { takeIn } from './members'
import { identities, refuseBarred } from './who'

const { sellerId, userId, state } = groupApplication

/** Applications that wait for the caller's decision. Staff decide for their company too. */
const waitingFor = (caller: Caller) =>
  and(inArray(sellerId, identities(caller)), inArray(state, waitingApplications))

export const applicationsToJoin = (db: Db, caller: Caller) =>
  db.$count(groupApplication, waitingFor(caller))

/**
 * How the caller stands to a seller's group chats: in one of them, or with an application that waits or
 * was refused, and why. One that was granted says nothing once they are out again.
 */
export async function applicationState(db: Db, caller: Caller, seller: string) {
  const isTheirs = and(eq(chat.kind, 'group'), eq(team.ownerId, seller))
  const [seat] = await db
    .select({ id: chat.id })
    .from(chatMember)
    .innerJoin(team, eq(team.id, chatMember.chatId))
    .innerJoin(chat, eq(chat.id, team.id))
    .where(and(inArray(chatMember.userId, identities(caller)), isTheirs))
    .limit(1)
  if (seat) return { state: paperStates.granted, shopRemark: '' }
  const [application] = await db
    .select({ state, shopRemark: groupApplication.shopRemark })
    .from(groupApplication)
    .where(and(eq(sellerId, seller), eq(userId, caller.userId)))
  if (!application || application.state === 'granted')
    return { state: paperStates.none, shopRemark: '' }
  return { ...application, state: paperStates[application.state] }
}

/** An earlier application that was answered gives way to the new one. */
export async function applyToGroups(db: Db, caller: Caller, seller: string, remark: string) {
  checkHere(personOf(await readAccount(db, seller)))
  await refuseBarred(db, seller, caller)
  const application = { remark, shopRemark: '', state: 'asked', createTime: now() } as const
  await db
    .insert(groupApplication)
    .values({ sellerId: seller, userId: caller.userId, ...application })
    .onConflictDoUpdate({
      target: [sellerId, userId],
      set: application,
      setWhere: notInArray(state, waitingApplications),
    })
}

/** The oldest first, so that one that comes meanwhile moves nobody to another page. */
export async function applicationsFor(
  db: Db,
  caller: Caller,
  { limit = 15, offset = 1 },
): Promise<JoinGroupApplication[]> {
  const rows = await db
    .select({ application: groupApplication, name: account.name, head: account.head })
    .from(groupApplication)
    .innerJoin(account, eq(account.id, userId))
    .where(waitingFor(caller))
    .orderBy(asc(groupApplication.createTime), asc(userId))
    .limit(limit)
    .offset((offset - 1) * limit)
  return rows.map(({ application, name, head }) => ({
    id: application.userId,
    name,
    head,
    remark: application.remark,
    createTime: timeText(application.createTime),
  }))
}

const machine = { table: groupApplication, steps: applicationSteps }

/** Admits an applicant into one of the seller's own group chats, or refuses. Either is final for this application. */
export async function decideAdmission(
  context: Pick<Context, 'db' | 'later' | 'caller'>,
  applicant: string,
  decision: { answer: keyof typeof applicationSteps; teamId: string; shopRemark: string },
) {
  const { db, caller } = context
  const { teamId, shopRemark } = decision
  const theirs = and(inArray(sellerId, identities(caller)), eq(userId, applicant))
  if (!(await stepAll(db, machine, theirs, decision.answer, { shopRemark }))) refuse('该申请已处理')
  if (decision.answer === 'refuse') return
  const [group] = await db
    .select({ id: team.id })
    .from(team)
    .where(and(eq(team.id, teamId), inArray(team.ownerId, identities(caller))))
  await takeIn(context, found(group, '请选择您创建的群聊').id, [applicant])
}

onErase('wishes to join', {
  async close(db, id) {
    const between = or(eq(sellerId, id), eq(userId, id))
    await stepAll(db, machine, between, 'refuse', { shopRemark: '对方已注销账号' })
  },
})
