import { and, desc, eq, lt, sql } from 'drizzle-orm'
import type { Db } from '../../db/connection'
import { chatMember, post, team, teamLabel, teamPost } from '../../db/schema'
import { at } from '../../clock'
import { picturesOf } from '../../demo/gallery'
import { callerFor, type DemoStep, type DemoWorld } from '../../demo/world'
import { publishOrder } from './allocation'
import { answerOrder } from './answers'
import { nameLabel } from './labels'
import { bringInto, likeTeamPost } from './posts'
import { addTeamComment } from './talk'
import { makeTeam } from './teams'

/** The captain is the first of its people. */
interface DemoTeam {
  teamName: string
  description: string
  labels: string[]
  people: string[]
  question: string
}

const teams: DemoTeam[] = [
  {
    teamName: '杭州服饰互助团',
    description: '一起选款，互相调货',
    labels: ['本周主推', '直播素材', '清仓尾货'],
    people: ['林夕女装', '青禾童装', '老周皮具', '小满优选'],
    question: '这款还能补多少？',
  },
  {
    teamName: '云裳门店素材',
    description: '总部出图，门店转发',
    labels: ['秋季新品', '门店陈列', '老客返单'],
    people: ['云裳服饰总部', '云裳小雅', '云裳服饰杭州武林店'],
    question: '门店什么时候到货？',
  },
]

/** The ages of shared posts, in days. */
const aWeek = [6.1, 5.2, 4.3, 3.4, 2.2, 2.1, 1.2, 0.3, 0.1]

/** Founds a team, whose members with goods of their own share posts every day. */
async function found(db: Db, world: DemoWorld, { people, labels, question, ...founded }: DemoTeam) {
  const { idOf, daysAgo } = world
  const [captain, ...others] = people as [string, ...string[]]
  const caller = await callerFor(db, world, captain)
  const head = await coverFor(db, caller.userId)
  const rules = { publishPermission: 0, invitationPermission: 2 }
  await at(daysAgo(60), () => makeTeam({ db, caller }, { userId: '', ...founded, ...rules, head }))
  const [own] = await db.select().from(team).where(eq(team.name, founded.teamName))
  const teamId = own!.id
  await db
    .insert(chatMember)
    .values(others.map((name) => ({ chatId: teamId, userId: idOf(name), joinTime: daysAgo(50) })))
  for (const labelName of labels) await nameLabel(db, caller, { teamId, labelName })
  const made = await db
    .select({ id: teamLabel.id })
    .from(teamLabel)
    .where(eq(teamLabel.teamId, teamId))

  const sharing = people.filter((name) => world.products.some(({ owner }) => owner === name))
  for (const [nth, days] of aWeek.entries()) {
    const member = await callerFor(db, world, sharing[nth % sharing.length]!)
    const time = daysAgo(days)
    const newest = await db
      .select({ id: post.id })
      .from(post)
      .where(and(eq(post.ownerId, member.userId), lt(post.createTime, time)))
      .orderBy(desc(post.createTime))
      .limit(1 + ((nth >> 1) % 3))
    const ids = newest.map(({ id }) => id)
    const labelId = made[nth % made.length]!.id
    await at(time, () => bringInto({ db, caller: member }, teamId, ids, { labelId }))
  }
  const shared = await db
    .select()
    .from(teamPost)
    .where(and(eq(teamPost.userId, caller.userId), eq(teamPost.teamId, teamId)))
  for (const name of others) {
    const member = await callerFor(db, world, name)
    for (const { id } of shared) await likeTeamPost(db, member, id, true)
  }
  const asking = await callerFor(db, world, others[0]!)
  await addTeamComment(db, asking, shared[0]!.id, { content: question })
}

async function coverFor(db: Db, ownerId: string) {
  const [{ head = '' } = {}] = await db
    .select({ head: sql<string>`${post.images}->>0` })
    .from(post)
    .where(eq(post.ownerId, ownerId))
    .limit(1)
  return head
}

/** Two teams, and goods that somebody lacks. */
export const seed: DemoStep = async (db, world) => {
  const { daysAgo } = world
  for (const one of teams) await found(db, world, one)

  const [room] = await db.select().from(team).where(eq(team.name, '林夕新款抢先看'))
  const coat = world.products.find(({ name }) => name === '手工双面羊绒大衣')!
  const sought = { db, later: () => {}, caller: await callerFor(db, world, '苏苏爱逛街') }
  const nothing = { supplierId: '', supplierName: '', supplierPhone: '', supplierAddress: '' }
  const orderId = await at(daysAgo(0.1), () =>
    publishOrder(sought, {
      teamId: room!.id,
      type: '1',
      images: picturesOf(coat).slice(0, 1),
      proCode: coat.code,
      color: '焦糖',
      size: 'M',
      num: '3',
      skuPrice: '1280',
      freight: '12',
      orderPrice: '3852',
      remark: '客人周五要穿，哪位有现货？',
      receivingId: '1',
      receivingName: '苏苏',
      receivingPhone: '13800000000',
      receivingAddress: '浙江省杭州市 西湖区文三路1号',
      ...nothing,
    }),
  )
  const answering = await callerFor(db, world, '小满优选')
  await answerOrder(db, answering, orderId, '我有货，请联系我吧~')
}
