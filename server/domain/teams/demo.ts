import { desc, eq, sql } from 'drizzle-orm'
import { chatMember, post, team, teamPost } from '../../db/schema'
import { at } from '../../clock'
import { callerFor, type DemoStep } from '../../demo/world'
import { publishOrder } from './allocation'
import { answerOrder } from './answers'
import { nameLabel } from './labels'
import { bringInto, likeTeamPost } from './posts'
import { addTeamComment } from './talk'
import { makeTeam } from './teams'

const captain = '林夕女装'
const others = ['青禾童装', '老周皮具', '小满优选']

/** A team whose members share some of their newest posts, and goods that one of them lacks. */
export const seed: DemoStep = async (db, world) => {
  const { idOf, daysAgo } = world
  const caller = await callerFor(db, world, captain)
  const context = { db, caller, later: () => {} }
  const [{ head = '' } = {}] = await db
    .select({ head: sql<string>`${post.images}->>0` })
    .from(post)
    .where(eq(post.ownerId, caller.userId))
    .limit(1)
  const founded = { teamName: '杭州服饰互助团', description: '一起选款，互相调货', head }
  const rules = { publishPermission: 0, invitationPermission: 2 }
  await at(daysAgo(60), () => makeTeam(context, { userId: '', ...founded, ...rules }))
  const [own] = await db.select().from(team).where(eq(team.name, founded.teamName))
  const teamId = own!.id
  await db
    .insert(chatMember)
    .values(others.map((name) => ({ chatId: teamId, userId: idOf(name), joinTime: daysAgo(50) })))
  await nameLabel(db, caller, { teamId, labelName: '本周主推' })

  for (const [nth, name] of [...others, captain].entries()) {
    const member = await callerFor(db, world, name)
    const newest = await db
      .select({ id: post.id })
      .from(post)
      .where(eq(post.ownerId, member.userId))
      .orderBy(desc(post.createTime))
      .limit(2)
    const ids = newest.map(({ id }) => id)
    await at(daysAgo(4 - nth), () => bringInto({ db, caller: member }, teamId, ids))
  }
  const shared = await db.select().from(teamPost).where(eq(teamPost.userId, caller.userId))
  for (const name of others) {
    const member = await callerFor(db, world, name)
    for (const { id } of shared) await likeTeamPost(db, member, id, true)
  }
  const asking = await callerFor(db, world, others[0]!)
  await addTeamComment(db, asking, shared[0]!.id, { content: '这款还能补多少？' })

  const [room] = await db.select().from(team).where(eq(team.name, '林夕新款抢先看'))
  const sought = { ...context, caller: await callerFor(db, world, '苏苏爱逛街') }
  const nothing = { supplierId: '', supplierName: '', supplierPhone: '', supplierAddress: '' }
  const orderId = await at(daysAgo(0.1), () =>
    publishOrder(sought, {
      ...{ teamId: room!.id, type: '1', images: [head], proCode: 'LX-2107', color: '驼色' },
      ...{ size: 'M', num: '3', skuPrice: '168', freight: '12', orderPrice: '516' },
      ...{ remark: '客人周五要穿，哪位有现货？', receivingId: '1', receivingName: '苏苏' },
      ...{ receivingPhone: '13800000000', receivingAddress: '浙江省杭州市 西湖区文三路1号' },
      ...nothing,
    }),
  )
  const answering = await callerFor(db, world, '小满优选')
  await answerOrder(db, answering, orderId, '我有货，请联系我吧~')
}
