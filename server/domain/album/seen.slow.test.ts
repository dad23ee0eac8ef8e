import { expect, test } from 'vitest'
import { testServer } from '../../../tests/server'
import type { Person } from '../../../tests/people'
import { post } from '../../db/schema'
import { newId } from '../../ids'

const { people, db } = await testServer()
const { audienceOf } = await import('../people/audiences')
const { placePosts } = await import('./places')
const groups = await import('../people/groups')

/** The same numbers in each run, so that a fault can be looked at again. */
function dice(seed: number) {
  const next = () => ((seed = (seed * 48271) % 2147483647) % 1_000_000) / 1_000_000
  const upTo = (most: number) => Math.floor(next() * most)
  const some = <T>(list: T[], chance = 0.4) => list.filter(() => next() < chance)
  return {
    upTo,
    some,
    one: <T>(list: T[]) => list[upTo(list.length)]!,
    yes: (chance: number) => next() < chance,
  }
}

interface Planned {
  id: string
  kind: string
  members: string[]
  state: string
  deleted: boolean
  isVideo: boolean
  categories: string[]
  prices: number[]
}
interface Known {
  fan: boolean
  groupId: string
  codes: number[]
  shutOut: boolean
}

/** What the rules say, told one by one; slow, and too plain to be wrong. */
function seenBy(viewer: Known | 'owner', posts: Planned[], ownerId: string, viewerId: string) {
  const mayOpen = ({ kind, members }: Planned) => {
    if (viewer === 'owner') return true
    if (viewer.shutOut || kind === '1') return false
    if (kind === '0') return true
    const named = members.includes(viewerId) || members.includes(viewer.groupId || ownerId)
    return viewer.fan && (kind === '2' ? named : !named)
  }
  return posts
    .filter((one) => !one.deleted && ['1', '2'].includes(one.state) && mayOpen(one))
    .toSorted((a, b) =>
      a.state === b.state ? Number(BigInt(b.id) - BigInt(a.id)) : Number(b.state) - Number(a.state),
    )
}

test('every list, page, post and price is what the rules say, for everybody', async () => {
  let compared = 0
  for (let round = 1; round <= 3; round++) {
    const { upTo, some, one, yes } = dice(round * 7919)
    const made = await people({ a: {}, b: {}, v1: {}, v2: {}, v3: {}, v4: {} })
    const viewers = [made.a, made.b, made.v1, made.v2, made.v3, made.v4]
    for (const seller of [made.a, made.b]) {
      await seller.post('/api/labelApi/addLabel', { labelName: '季节', labelLevel: '1' })
      const tree = () => seller.get('/api/labelApi/doGetLabelList', { userId: seller.id })
      const parentId = (await tree()).data.labelList[0]!.labelId
      for (const labelName of ['春', '夏'])
        await seller.post('/api/labelApi/addLabel', { labelName, labelLevel: '2', parentId })
      const labels = (await tree()).data.labelList[0]!.labelList

      const own = ['1,2', '5', '""', '1,7'].map((permissions, n) => ({ permissions, n }))
      for (const { permissions, n } of own)
        await seller.postJson('/api/friendsApi/addGroupNameJson', {
          groupName: `组${n}`,
          type: '2',
          friendIds: '',
          pricePermissions: permissions,
        })
      const fanGroups = await groups.friendGroupsOf(db, seller.id, 'fans')
      const known = new Map<string, Known>()
      for (const viewer of viewers) {
        if (viewer === seller) continue
        const group = one(fanGroups)
        const about = { fan: yes(0.7), shutOut: yes(0.15) }
        if (about.fan) await viewer.post('/api/friendsApi/followUser', { friendUserId: seller.id })
        if (about.shutOut)
          await seller.post('/api/friendsApi/editAlbumPermissions', {
            userFriendId: viewer.id,
            jurisdiction: '2',
          })
        await groups.moveToGroup(db, seller.id, 'fans', group.id, viewer.id)
        const groupId = group.id === seller.id ? '' : group.id
        known.set(viewer.id, { ...about, groupId, codes: group.codes })
      }

      const posts: Planned[] = []
      for (let n = upTo(45); n >= 0; n--) {
        const kind = one(['0', '0', '1', '2', '2', '3'])
        const chosen = some(
          fanGroups.map(({ id }) => id),
          0.3,
        )
        const persons = some(
          viewers.filter((viewer) => viewer !== seller),
          0.15,
        ).map(({ id }) => id)
        const planned: Planned = {
          id: newId(),
          kind,
          members: [...chosen, ...persons],
          state: one(['0', '1', '1', '1', '1', '2', '3']),
          deleted: yes(0.1),
          isVideo: yes(0.3),
          categories: some(labels).map(({ labelId }) => labelId),
          prices: [12000, 9900, 0, 0, 8000, 0, 11000].map((price) => (yes(0.3) ? 0 : price)),
        }
        posts.push(planned)
        await db.insert(post).values({
          ...planned,
          ownerId: seller.id,
          content: `第${n}款`,
          images: [],
          originals: [],
          video: planned.isVideo ? '/media/a.mp4' : '',
          typedPrices: planned.prices,
          audienceId: await audienceOf(db, seller.id, { kind, groups: chosen, people: persons }),
          createTime: new Date(),
          deletedTime: planned.deleted ? new Date() : null,
        })
      }
      await placePosts(
        db,
        posts.map(({ id }) => id),
      )

      for (const viewer of viewers) {
        const about = viewer === seller ? 'owner' : known.get(viewer.id)!
        const seen = seenBy(about, posts, seller.id, viewer.id)
        const ids = (list: { id: string }[]) => list.map(({ id }) => id)
        const agree = (told: unknown, right: unknown) => {
          compared++
          expect(told, `round ${round}, ${viewer.user.name} at ${seller.user.name}`).toEqual(right)
        }
        agree(ids(await everyPage(viewer, seller)), ids(seen))
        agree(ids(await everyPage(viewer, seller, {}, true)), ids(seen))
        const films = seen.filter(({ isVideo }) => isVideo)
        agree(ids(await everyPage(viewer, seller, { albumType: '2' })), ids(films))
        const wanted = some(labels, 0.6).map(({ labelId }) => labelId)
        const filed = seen.filter(({ categories }) => categories.some((id) => wanted.includes(id)))
        if (wanted.length)
          agree(ids(await everyPage(viewer, seller, { labelIds: wanted.join() })), ids(filed))
        const days = await viewer.get('/api/productAlbumApi/doGetUserImageList', {
          friendId: seller.id,
        })
        const byTime = seen.toSorted((a, b) => Number(BigInt(b.id) - BigInt(a.id)))
        agree(
          days.data.list.flatMap(({ list }) => ids(list)),
          ids(byTime),
        )
        const top = { friendUserId: seller.id }
        const { data } = await viewer.get('/api/productAlbumApi/doGetUserAlbumTopInfo', top)
        agree([data.all, data.new], [seen.length, seen.length])

        for (const planned of posts) {
          const asked = { productAlbumId: planned.id }
          const reply = await viewer.get('/api/productAlbumApi/doGetProductAlbumDetailByApp', asked)
          const isOwn = viewer === seller && !planned.deleted
          agree(reply.code === '0000000', seen.includes(planned) || isOwn)
          if (reply.code !== '0000000') continue
          const codes = about === 'owner' ? [1, 2, 3, 4, 5, 6, 7] : about.codes
          const told = about === 'owner' || about.fan ? codes : codes.filter((code) => code === 1)
          const right = told.map((code) => planned.prices[code - 1]!).filter(Boolean)
          agree(
            reply.data.priceList.map(({ price }) => Number(price) * 100),
            right,
          )
        }
      }
    }
  }
  expect(compared).toBeGreaterThan(700)
}, 300_000)

/** By page number, or by the place of the last row. */
async function everyPage(viewer: Person, owner: Person, wish = {}, byPlace = false) {
  const rows: { id: string; place: string }[] = []
  for (let offset = 1; ; offset++) {
    const from = byPlace ? { after: rows.at(-1)?.place ?? '' } : { offset }
    const reply = await viewer.get('/api/productAlbumApi/doGetUseProductAlbumList', {
      friendUserId: owner.id,
      limit: 7,
      ...from,
      ...wish,
    })
    rows.push(...reply.data.list)
    if (reply.data.list.length < 7) return rows
  }
}
