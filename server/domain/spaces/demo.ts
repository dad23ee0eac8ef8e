import { and, desc, eq } from 'drizzle-orm'
import { shelfStates } from '@contract/rules/shelf'
import { spaceKinds } from '@contract/rules/space'
import { product } from '../../db/schema'
import { salesroomOf, storefrontOf } from '../../demo/gallery'
import { callerFor, type DemoStep } from '../../demo/world'
import { listIn } from './goods'
import { noteGuest } from './guests'
import { addSpace, allowSharing, spacesOf, type SpaceForm } from './spaces'

/** One shop keeps what is left over for regular customers, who know a word, and photos for its resellers. */
export const seed: DemoStep = async (db, world) => {
  const owner = world.people.find(({ name }) => name === '林夕女装')!
  const caller = await callerFor(db, world, owner.name)
  const front = await db
    .select({ id: product.id, video: product.video })
    .from(product)
    .where(
      and(
        eq(product.ownerId, caller.userId),
        eq(product.state, shelfStates.on),
        eq(product.spaceId, ''),
      ),
    )
    .orderBy(desc(product.createTime))
  const films = front.filter(({ video }) => video)
  const spaces: (Omit<SpaceForm, 'question' | 'answer'> & {
    from: number
    to: number
    question?: string
    answer?: string
  })[] = [
    {
      albumName: '老客尾货专区',
      introduce: '断码尾货，售完不补',
      cover: storefrontOf(owner),
      jurisdiction: spaceKinds.guarded,
      question: '我们的档口在哪个市场？',
      answer: '四季青',
      from: 8,
      to: 20,
    },
    {
      albumName: '代理素材',
      introduce: '实拍图，代理可保存转发',
      cover: salesroomOf(owner),
      jurisdiction: spaceKinds.open,
      from: 2,
      to: 9,
    },
    {
      albumName: '秋冬打样',
      introduce: '',
      cover: salesroomOf(owner, 1),
      jurisdiction: spaceKinds.private,
      from: 0,
      to: 2,
    },
  ]
  for (const { from, to, ...form } of spaces)
    await addSpace(db, caller, { question: '', answer: '', ...form })
  const made = (await spacesOf(db, caller.userId)).list
  for (const [n, { from, to }] of spaces.entries())
    await listIn(
      db,
      caller,
      made[n]!.spaceAlbumId,
      [...(n === 1 ? films : []), ...front.slice(from, to)].map(({ id }) => id),
    )
  await allowSharing(db, caller, made[1]!.spaceAlbumId, true)
  const guests = [
    ['小满优选', { passed: true }],
    ['阿May穿搭日记', { passed: true }],
    ['潮男研究所', { passed: true, black: true }],
  ] as const
  for (const [n, [name, noted]] of guests.entries())
    await noteGuest(db, made[0]!.spaceAlbumId, world.idOf(name), {
      ...noted,
      time: world.daysAgo(0.2 + n * 1.7),
    })
}
