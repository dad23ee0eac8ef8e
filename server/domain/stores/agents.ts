/*
 * Keeps the applications by which one account asks to become the agent of another. applyAsAgent
 * adds a row and tells the seller; answerAgent moves that row on through the steps shared with
 * other tables and tells the agent. The reading functions choose rows by party and bring them into
 * the shape of the API through shown. When an account closes, the hook at the end tells the other
 * parties and deletes the rows.
 */
import { and, desc, eq, inArray, or } from 'drizzle-orm'
import type { AgencyApplication, AgencyRecord } from '@contract/families/userInfoApi'
import {
  agencySides,
  applicationStates,
  applicationSteps,
  standingApplications,
  type answerTo,
  waitingApplications,
  type ApplicationState,
} from '@contract/rules/application'
import { now, timeText } from '../../clock'
import { personOf } from '../../context'
import type { Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { forgetWishes } from '../../db/once'
import { account, agency } from '../../db/schema'
import { newId } from '../../ids'
import { notify } from '../../notices'
import { found, refuse } from '../../refusal'
import { checkHere, readAccount } from '../accounts/accounts'
import { onErase } from '../accounts/leaving'
import { takeStep, type Machine } from '../steps'

type Agency = typeof agency.$inferSelect
/**
 * What the applicant fills in. The ids and the time are set by applyAsAgent, and the state is left
 * to the column when the row is inserted.
 */
type Values = Omit<Agency, 'id' | 'agentId' | 'sellerId' | 'state' | 'createTime'>

/**
 * What takeStep works from: the table, the steps that may be taken, and what to say about an
 * application by the state it is in. Granting one that was refused, for example, is answered with
 * the text under refused.
 */
const machine: Machine<ApplicationState> = {
  table: agency,
  steps: applicationSteps,
  stands: { asked: '该申请正在审核中', granted: '该申请已通过', refused: '该申请已拒绝' },
}

export async function applyAsAgent(db: Db, agentId: string, sellerId: string, values: Values) {
  if (agentId === sellerId) refuse('不能申请成为自己的代理商')
  // The seller is read and checked before the insert, so a failed check leaves no row and sends no
  // notice.
  checkHere(personOf(await readAccount(db, sellerId)))
  const between = and(eq(agency.agentId, agentId), eq(agency.sellerId, sellerId))
  // The database decides whether an application is in the way, so two requests at the same moment
  // cannot both get a row. A refused application does not stand in the way of a new one.
  const [made] = await db
    .insert(agency)
    .values({ ...values, id: newId(), agentId, sellerId, createTime: now() })
    .onConflictDoNothing()
    .returning()
  if (!made) {
    // Read just to choose the right words. If the row has changed in the meantime and nothing is
    // found, the text about waiting is used.
    const [before] = await db
      .select()
      .from(agency)
      .where(and(between, inArray(agency.state, standingApplications)))
    refuse(before?.state === 'granted' ? '您已经是对方的代理商' : '您已提交申请，请等待对方审核')
  }
  const message = `${values.name}想成为您的代理商`
  await notify(db, sellerId, 'agentApplied', '代理商申请', { message, aboutId: agentId })
}

/**
 * The Set drops a name that repeats, as in a city that is its own province: 北京市, 北京市 and 东城区
 * become 北京市东城区, followed by the street. A missing head becomes an empty text.
 */
const shown = (row: Agency, head: string | null): AgencyApplication => ({
  id: row.id,
  head: head ?? '',
  name: row.name,
  time: timeText(row.createTime),
  phone: row.phone,
  wechat: row.wechat,
  city: row.city,
  address: [...new Set([row.province, row.city, row.region])].join('') + row.address,
  message: row.message,
  state: applicationStates[row.state],
})

/**
 * Counts over all pages and whatever state the list was asked for, so a list of granted
 * applications still carries the number that await an answer.
 */
const waiting = (db: Db, sellerId: string) =>
  db.$count(agency, and(eq(agency.sellerId, sellerId), inArray(agency.state, waitingApplications)))

export async function applicationsTo(
  db: Db,
  sellerId: string,
  state: ApplicationState,
  { limit = 10, offset = 1 }: PageWish,
) {
  const wanted = and(eq(agency.sellerId, sellerId), eq(agency.state, state))
  // The left join keeps an application whose agent has no account row to join. The id settles the
  // order of equal times, so that it is the same from page to page.
  const rows = await db
    .select({ agency, head: account.head })
    .from(agency)
    .leftJoin(account, eq(account.id, agency.agentId))
    .where(wanted)
    .orderBy(desc(agency.createTime), desc(agency.id))
    .limit(limit)
    .offset((offset - 1) * limit)
  return {
    list: rows.map((row) => shown(row.agency, row.head)),
    total: await db.$count(agency, wanted),
    waiting: await waiting(db, sellerId),
  }
}

/** The applications that somebody has made and got, the newest first. */
export async function agencyRecords(
  db: Db,
  userId: string,
  { limit = 10, offset = 1 }: PageWish,
): Promise<AgencyRecord[]> {
  const rows = await db
    .select()
    .from(agency)
    .where(or(eq(agency.agentId, userId), eq(agency.sellerId, userId)))
    .orderBy(desc(agency.createTime), desc(agency.id))
    .limit(limit)
    .offset((offset - 1) * limit)
  // Both parties of every row on the page are fetched in one query, in place of one query for each
  // row.
  const people = await db
    .select({ id: account.id, name: account.name, head: account.head })
    .from(account)
    .where(
      inArray(
        account.id,
        rows.flatMap(({ agentId, sellerId }) => [agentId, sellerId]),
      ),
    )
  const person = (id: string) => people.find((one) => one.id === id)
  return rows.map((row) => {
    // For an application that was made, the order of the spreads matters: the seller's name and
    // head cover the applicant's, and then row.id puts back the id of the application, which the
    // id of the seller's account had covered. If the seller isn't found, the applicant's own name
    // stays, with an empty head.
    if (row.agentId !== userId)
      return { ...shown(row, person(row.agentId)?.head ?? ''), type: agencySides.got }
    // An applicant wants to see the seller.
    return { ...shown(row, ''), ...person(row.sellerId), id: row.id, type: agencySides.made }
  })
}

/** Only the two whom it concerns read it. */
export async function agencyApplication(db: Db, userId: string, id: string) {
  // The party is part of the condition, so anybody else gets the same answer as for an id that
  // doesn't exist.
  const [row] = await db
    .select({ agency, head: account.head })
    .from(agency)
    .leftJoin(account, eq(account.id, agency.agentId))
    .where(and(eq(agency.id, id), or(eq(agency.agentId, userId), eq(agency.sellerId, userId))))
  const { agency: application, head } = found(row, '申请不存在')
  return shown(application, head)
}

export async function answerAgent(
  db: Db,
  sellerId: string,
  id: string,
  answer: ReturnType<typeof answerTo>,
) {
  const [row] = await db
    .select()
    .from(agency)
    .where(and(eq(agency.id, id), eq(agency.sellerId, sellerId)))
  const asked = found(row, '申请不存在')
  // The step comes before the notice, so an answer that is turned down here sends no news to the
  // agent.
  await takeStep(db, machine, [asked], answer)
  // Done after a refusal alone, since that is the answer after which the agent may apply again.
  if (answer === 'refuse') await forgetWishes(db, asked.agentId, ['userInfoApi/agencyApplication'])
  const { name } = await readAccount(db, sellerId)
  const message = `${name}${answer === 'grant' ? '已经同意' : '已经拒绝'}您的代理商申请`
  await notify(db, asked.agentId, 'news', '代理商申请', { message })
}

onErase('agents', {
  // The parties are found through the very rows that erase deletes, so this has to run while they
  // are still there.
  async close(db, userId) {
    const isParty = or(eq(agency.agentId, userId), eq(agency.sellerId, userId))
    const standing = and(isParty, inArray(agency.state, standingApplications))
    const message = `${(await readAccount(db, userId)).name}已注销账号，代理关系已结束`
    for (const { agentId, sellerId } of await db.select().from(agency).where(standing)) {
      // The one who leaves may be on either side; the news goes to the opposite one.
      const other = agentId === userId ? sellerId : agentId
      await notify(db, other, 'news', '代理商申请', { message, aboutId: userId })
    }
  },
  // Goes by party and not by state, so refused applications are deleted as well.
  erase: (db, userId) =>
    db.delete(agency).where(or(eq(agency.agentId, userId), eq(agency.sellerId, userId))),
})
