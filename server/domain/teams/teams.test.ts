/*
 * Plays the team features over the API with people made for each test: publishing into a team,
 * taking posts over, receiving them by sync, labels, likes, comments, rights and counts. The tests
 * share one server, while teamOf and publish prepare the ground for them. Both helpers expect the
 * success code themselves, so a broken preparation fails there and not in a later, unrelated
 * expectation. What one person does is mostly checked through what another one then reads.
 */
import { expect, test } from 'vitest'
import { joinBy } from '../../../tests/chatPhone'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'

const { people } = await testServer()

/** A team of the first of them, which the others have joined by its code. */
export async function teamOf(captain: Person, ...members: Person[]) {
  // The captain is no member to be joined later: making the team already seats them.
  await captain.post('/api/teamApi/addTeam', {
    head: '/media/demo/a.jpg',
    teamName: '杭州女装互助',
    description: '一起卖好货',
    publishPermission: 0,
    invitationPermission: 1,
  })
  // The id is read back from the captain's list, where the first team is taken. That is the new
  // one as long as the captain has no other, since pinned and livelier teams would come before it.
  const { data } = await captain.get('/api/teamApi/doGetMyTeamList', { type: '1' })
  const { teamId } = data.list[0]!
  // The members join one after the other, each with the captain's team code, and a refused one
  // stops the test here.
  for (const one of members)
    expect(await joinBy(captain, one, teamId)).toMatchObject({ code: '0000000' })
  return teamId
}

const form = { content: '羊毛大衣', type: 0, images: ['/media/demo/a.jpg'], marketPrice: 199 }

/**
 * The given fields are spread last and so win over the form: a marketPrice of 259 replaces the
 * 199.
 */
async function publish(who: Person, fields: object) {
  const reply = await who.postJson('/api/productAlbumApi/addProduct', { ...form, ...fields })
  expect(reply).toMatchObject({ code: '0000000' })
  return reply.data.productId
}

// Anna's private post is open to Ben through the team and closed to Cleo, who isn't in it.
test('a member takes over a post with its own price: its publisher sees who', async () => {
  const { anna, ben, cleo } = await people({ anna: {}, ben: {}, cleo: {} })
  const teamId = await teamOf(anna, ben)
  // Nobody but the team sees it.
  const id = await publish(anna, { teamIds: [teamId], jurisdiction: '1' })
  const first = await ben.get('/api/teamApi/doGetTeamProductList', { teamId, queryType: '0' })
  // toMatchObject wants arrays of equal length, so this also says that the team has just one post.
  // Ben has not taken it over yet, hence the empty newProductId and the num of 0.
  expect(first.data.list).toMatchObject([{ id, isMe: false, newProductId: '', num: 0 }])
  // The copy names its source but no team, so it stands in Ben's album and adds no second post to
  // the team's list.
  const copy = await publish(ben, { sourceProductId: id, marketPrice: 259 })

  const own = await anna.get('/api/teamApi/doGetTeamProductList', { teamId, queryType: '0' })
  expect(own.data.list).toMatchObject([{ id, isMe: true, num: 1, meCreateTime: '' }])
  const who = await anna.get('/api/teamApi/doGetTeamProductUserRecord', { teamId, productId: id })
  expect(who.data.list).toMatchObject([{ userId: ben.id }])
  const home = await anna.get('/api/teamApi/doGetTeamHome', { teamId })
  expect(home.data.list).toEqual([{ userId: ben.id }])
  // The same list now leads Ben from the post to his own copy, which is how he can tell that he
  // has it.
  const again = await ben.get('/api/teamApi/doGetTeamProductList', { teamId, queryType: '0' })
  expect(again.data.list).toMatchObject([{ newProductId: copy }])
  const rank = await ben.get('/api/teamApi/doGetTeamRanking', { teamId, queryType: '1' })
  expect(rank.data.list).toMatchObject([{ userId: ben.id, num: 1 }])

  const asked = { teamId, queryType: '0' } as const
  // The list tells an outsider that they aren't in this chat, since a team is a kind of chat. The
  // detail page below answers as if the post were gone, and so doesn't reveal that it exists.
  expect((await cleo.get('/api/teamApi/doGetTeamProductList', asked)).msg).toBe('您不在该聊天中')
  const look = { productAlbumId: id }
  const path = '/api/productAlbumApi/doGetProductAlbumDetail2'
  expect((await cleo.get(path, look)).msg).toBe('该商品已下架或不存在')
  expect((await ben.get(path, look)).code).toBe('0000000')
})

test('posts leave a team with whoever brought them, or once they are private; copies stay', async () => {
  const { anna, ben, cleo } = await people({ anna: {}, ben: {}, cleo: {} })
  const teamId = await teamOf(anna, ben, cleo)
  const seen = async () => {
    const asked = { teamId, queryType: '0' } as const
    const { data } = await anna.get('/api/teamApi/doGetTeamProductList', asked)
    return data.list.map(({ id }) => id)
  }
  const publishThere = (who: Person, jurisdiction: string) =>
    publish(who, { teamIds: [teamId], jurisdiction })
  // The awaits inside the array run in turn, so the hidden post is newer than the open one. The
  // expected order further down rests on that.
  const [open, hidden] = [await publishThere(ben, '0'), await publishThere(ben, '1')]
  const left = await publishThere(cleo, '0')
  const copy = await publish(anna, { sourceProductId: open })
  // Both posts are saved as private. For the open one that is a change from '0' to '1' and takes
  // it out of the team; the hidden one had '1' from the start.
  const edit = (id: string) =>
    ben.postJson('/api/productAlbumApi/editProduct', { ...form, id, jurisdiction: '1' })
  // What was private when it was brought there stays.
  for (const id of [open, hidden]) expect((await edit(id)).code).toBe('0000000')
  // The newest comes first: Cleo's post was published last, then Ben's hidden one. Anna's copy
  // isn't in the list because it was published without a team.
  expect(await seen()).toEqual([left, hidden])

  // Leaving and being removed are two routes with the same effect: Cleo goes by herself, the
  // captain removes Ben, and the posts of both are gone.
  await cleo.post('/api/teamApi/exitTeam', { teamId })
  await anna.post('/api/teamApi/teamMembersDeleted', { teamId, deletedUserIds: [ben.id] })
  expect(await seen()).toEqual([])
  // The copy was taken from the open post, whose source has left the team twice over by now, and
  // still opens.
  const look = { productAlbumId: copy }
  expect((await anna.get('/api/productAlbumApi/doGetProductAlbumDetail2', look)).code).toBe(
    '0000000',
  )
})

test('whoever receives posts has them at once, and such a copy is no forward', async () => {
  const { anna, ben } = await people({ anna: {}, ben: {} })
  const teamId = await teamOf(anna, ben)
  // Sync has to be on before Anna publishes, because the test expects the copies to arrive with
  // the publishing itself.
  await ben.post('/api/teamApi/updateTeamSync', { teamId, isSync: '1' })
  const id = await publish(anna, { teamIds: [teamId], theTakePrice: 40, remarks: '底价40' })
  await publish(anna, { teamIds: [teamId], jurisdiction: '1', content: '内部款' })
  // Ben has published nothing himself, so both entries are received copies, the later post first.
  const { data } = await ben.get('/api/productAlbumApi/doGetUseProductAlbumList', {})
  // What isn't for everybody isn't published by a copy that nobody has shown.
  expect(data.list).toMatchObject([
    { content: '内部款', isMe: true, jurisdiction: '1' },
    { content: '羊毛大衣', isMe: true, jurisdiction: '0' },
  ])
  // The second entry is the copy of the first post, the one with a price of 40 and a remark meant
  // for the publisher alone.
  const received = { productAlbumId: data.list[1]!.id }
  const copy = await ben.get('/api/productAlbumApi/jumpUpdateProductAlbum', received)
  // The selling price of 199 comes along; the take price and the remark arrive empty, so Ben can't
  // read Anna's cost.
  expect(copy.data).toMatchObject({ marketPrice: '199', theTakePrice: '', remarks: '' })
  const home = await anna.get('/api/teamApi/doGetTeamHome', { teamId })
  expect(home.data.list).toEqual([{ userId: ben.id }])
  const who = await anna.get('/api/teamApi/doGetTeamProductUserRecord', { teamId, productId: id })
  // Ben is on the record as having the post, yet his profile below shows a share of 0: a copy that
  // came by sync is not a deed of his.
  expect(who.data.list).toHaveLength(1)
  const of = { teamId, userId: ben.id }
  const profile = await anna.get('/api/teamApi/doGetTeamUserDetailTop', of)
  expect(profile.data).toMatchObject({ share: 0, createNum: 0, role: '0' })
})

test('rules, labels, likes and comments hold to who one is in the team', async () => {
  const { anna, ben, cleo } = await people({ anna: {}, ben: {}, cleo: {} })
  const teamId = await teamOf(anna, ben, cleo)
  const named = { teamId, labelName: '大衣' }
  // The same label is refused to Ben, a plain member, and accepted from the captain in the next
  // line.
  expect((await ben.post('/api/teamApi/addTeamLabel', named)).msg).toBe('您没有权限进行此操作')
  await anna.post('/api/teamApi/addTeamLabel', named)
  const labels = () => ben.get('/api/teamApi/doGetTeamLabelList', { teamId })
  const { teamLabelId } = (await labels()).data.list[0]!
  await publish(ben, { teamIds: [teamId], teamLabelId })
  // The num of 1 is Ben's post, which was published under the label.
  expect((await labels()).data).toMatchObject({ role: '0', list: [{ num: 1, state: '1' }] })

  const all = { teamId, queryType: '3', teamLabelId } as const
  const { data } = await cleo.get('/api/teamApi/doGetTeamProductList', all)
  const { teamProductRecordId } = data.list[0]!
  const post = { teamProductRecordId }
  await cleo.post('/api/teamApi/updateTeamProductLike', { ...post, isLike: '1' })
  const said = { ...post, type: '1', content: '好看' } as const
  await cleo.post('/api/teamApi/addCommentsInfo', said)
  const detail = () => ben.get('/api/teamApi/doGetTeamProductDetail', post)
  const [comment] = (await detail()).data.commentsList
  // An answer has type '2' and the id of the comment it answers; the plain comment above has type
  // '1' and none.
  const answer = { ...said, type: '2', content: '谢谢', commentsInfoId: comment!.id } as const
  await ben.post('/api/teamApi/addCommentsInfo', answer)
  // Answers count as comments, so one comment and one answer make 2, and they are listed oldest
  // first.
  expect((await detail()).data).toMatchObject({
    likeNum: 1,
    commentsNum: 2,
    commentsList: [{ type: 1 }, { type: 2, content: '谢谢' }],
  })
  const gone = { teamId, commentsInfoId: comment!.id }
  // Ben published the post, but the comment is Cleo's and he isn't the captain. Owning the post
  // gives no right over what others say under it.
  const refused = await ben.post('/api/teamApi/deleteTeamProductCommentsInfo', gone)
  expect(refused.msg).toBe('您没有权限进行此操作')
  // Cleo is neither the publisher nor the captain, so she may not pin or remove Ben's post either.
  for (const path of ['updateTeamProductTop', 'deleteTeamProductRecord'] as const)
    expect((await cleo.post(`/api/teamApi/${path}`, post)).msg).toBe('您没有权限进行此操作')
  // The rule goes from 0 to 1 after Ben has published once. It stops his next post and leaves the
  // earlier one standing.
  await anna.post('/api/teamApi/updateTeam', { teamId, publishPermission: 1 })
  const late = await ben.postJson('/api/productAlbumApi/addProduct', {
    ...form,
    teamIds: [teamId],
  } as never)
  expect(late.msg).toBe('您没有权限在该团队发布')

  // These reads don't depend on each other and run at once. Their results are picked by position
  // below, so a new one belongs at the end.
  const figures = await Promise.all([
    ben.get('/api/teamApi/doGetTeamData', { teamId, queryType: '0' }),
    ben.get('/api/teamApi/doGetTeamUserData', { teamId }),
    ben.get('/api/teamApi/doGetTeamMaterialList', { teamId, queryType: '0' }),
    ben.get('/api/teamApi/doGetTeamMaterialList', { teamId, queryType: '1' }),
    ben.get('/api/teamApi/doGetTeamUserDetailProductList', { teamId, friendId: ben.id }),
    ben.get('/api/teamApi/doGetMyTeamList', { type: '1' }),
  ])
  // Comparing whole lists of codes shows in a failure which of the reads was refused.
  expect(figures.map(({ code }) => code)).toEqual(figures.map(() => '0000000'))
  expect(figures[0]!.data).toMatchObject({ all: 1 })
  // One material is the single image of Ben's first post; the refused one added nothing.
  expect(figures[2]!.data).toMatchObject({
    materialsTotal: 1,
    list: [{ list: [{ albumType: 0 }] }],
  })
  expect(figures[4]!.data).toMatchObject({ list: [{ list: [{ content: '羊毛大衣' }] }] })
})

test('a team counts what stands in it: nothing that is off its album’s shelf', async () => {
  const { anna, ben } = await people({ anna: {}, ben: {} })
  const teamId = await teamOf(anna, ben)
  const id = await publish(anna, { teamIds: [teamId], images: ['/media/a.jpg', '/media/b.jpg'] })
  await publish(ben, { sourceProductId: id })
  // The numbers are, in order: the materials of the team, the deeds of each member, and how many
  // people the home page names. [2, 1, 1, 1] is a post with two images, Anna's publishing, Ben's
  // copy, and Ben on the home page.
  const counts = async () => {
    const { data: teams } = await ben.get('/api/teamApi/doGetMyTeamList', { type: '1' })
    const { data: members } = await ben.get('/api/teamApi/doGetTeamUserData', { teamId })
    const { data: home } = await anna.get('/api/teamApi/doGetTeamHome', { teamId })
    const deeds = members.list.map(({ createNum, share }) => createNum + share)
    return [teams.list[0]!.materialsTotal, ...deeds, home.list.length]
  }
  // Only Anna's source post is taken off the shelf. Ben's copy isn't touched, and still his deed
  // drops to 0 with it.
  const shelve = (state: '0' | '1') =>
    anna.post('/api/productAlbumApi/updateAlbumState', { id, state })
  expect(await counts()).toEqual([2, 1, 1, 1])
  await shelve('0')
  expect(await counts()).toEqual([0, 0, 0, 0])
  await shelve('1')
  expect(await counts()).toEqual([2, 1, 1, 1])
  // Deleting brings the counts to the same zeros as taking the post off the shelf.
  await anna.post('/api/productAlbumApi/deleteProductAlbum', { id })
  expect(await counts()).toEqual([0, 0, 0, 0])
})

test('a comment or a post that is deleted again after a lost reply is gone, and no refusal', async () => {
  const { anna } = await people({ anna: {} })
  const teamId = await teamOf(anna)
  await publish(anna, { teamIds: [teamId] })
  const { data } = await anna.get('/api/teamApi/doGetTeamProductList', { teamId, queryType: '0' })
  const { teamProductRecordId } = data.list[0]!
  const said = { teamProductRecordId, type: '1', content: '好看' } as const
  await anna.post('/api/teamApi/addCommentsInfo', said)
  const detail = await anna.get('/api/teamApi/doGetTeamProductDetail', { teamProductRecordId })
  const comment = { teamId, commentsInfoId: detail.data.commentsList[0]!.id }
  // Each removal is sent twice and must succeed both times, as when a client repeats a request
  // whose reply it never got. The comment goes first, while its post still stands.
  for (const remove of [
    () => anna.post('/api/teamApi/deleteTeamProductCommentsInfo', comment),
    () => anna.post('/api/teamApi/deleteTeamProductRecord', { teamProductRecordId }),
  ])
    expect([(await remove()).code, (await remove()).code]).toEqual(['0000000', '0000000'])
})
