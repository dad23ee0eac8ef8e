/*
 * Plays an agent's application to a seller through the API, from asking to refusal, asking again
 * and approval. It is one long story on one pair of accounts, so each step relies on the state
 * that the step before left behind.
 */
import { expect, test } from 'vitest'
import { testServer } from '../../../tests/server'

const { people } = await testServer()

const form = {
  name: '林小满',
  phone: '13800000001',
  wechat: 'xiaoman',
  message: '想代理女装',
  province: '浙江省',
  city: '杭州市',
  region: '上城区',
  address: '文三路1号',
}

test('a seller answers each agent once, and both read what became of it', async () => {
  const { seller, agent, stranger } = await people({ seller: {}, agent: {}, stranger: {} })
  // The form is the same each time, so a different answer can come only from what has become of
  // the earlier application.
  const apply = async () =>
    (await agent.post('/api/userInfoApi/agencyApplication', { ...form, parentId: seller.id })).msg
  const listed = async (state: '1' | '2') =>
    (await seller.get('/api/userInfoApi/doGetAgencyApplicationList', { state })).data
  const answer = async (who: typeof seller, id: string, state: '2' | '3') =>
    (await who.post('/api/userInfoApi/examineAgencyApplication', { id, state })).msg

  expect(await apply()).toBe('操作成功')
  expect(await apply()).toBe('您已提交申请，请等待对方审核')
  const [first] = (await listed('1')).list
  // A stranger hears that there is no such application, not that it belongs to somebody else.
  expect(await answer(stranger, first!.id, '2')).toBe('申请不存在')
  expect(await answer(seller, first!.id, '3')).toBe('操作成功')
  expect(await answer(seller, first!.id, '2')).toBe('该申请已拒绝')

  expect(await apply()).toBe('操作成功')
  const { list, waiting } = await listed('1')
  expect(waiting).toBe(1)
  await answer(seller, list[0]!.id, '2')
  expect(await listed('2')).toMatchObject({ total: 1, waiting: 0, list: [{ name: '林小满' }] })
  expect(await apply()).toBe('您已经是对方的代理商')

  const records = async (who: typeof seller) =>
    (await who.get('/api/userInfoApi/doGetAgencyApplicationListTwo')).data.list.map(
      ({ type, state }) => type + state,
    )
  // The first digit is the side, 1 for made and 2 for got, the second the state. '12' is thus a
  // granted application that the agent made, and it stands before the older, refused '13'.
  expect(await records(agent)).toEqual(['12', '13'])
  expect(await records(seller)).toEqual(['22', '23'])
  expect(await records(stranger)).toEqual([])
})
