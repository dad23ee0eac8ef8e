/*
 * Takes a store through its life by way of the API: refused when incomplete, added, seen by a
 * buyer, reached through share cards, and deleted. Another account tries to change and delete it
 * in between, so the same lookup is repeated to see what is left.
 */
import { expect, test } from 'vitest'
import { testServer } from '../../../tests/server'

const { origin, people } = await testServer()

const place = { province: '330000', city: '330100', region: '330102' }
const store = {
  shopName: '四季青店',
  contacts: '林夕',
  phone: '057188888888',
  wechat: '',
  ...place,
  address: '杭海路31号',
  image: '/static/one.jpg,/static/two.jpg',
}

test('a store is found by its visitors, by its cards too, until its owner deletes it', async () => {
  const { seller, buyer } = await people({ seller: {}, buyer: {} })
  const add = (changed = {}) =>
    seller.post('/api/userInfoApi/addUserShop', { ...store, ...changed })
  // Codes that belong to no region give no names, which is how a missing address is noticed.
  expect((await add({ province: '0', city: '0', region: '0' })).msg).toBe('请选择店铺地址')
  expect((await add({ image: '' })).msg).toBe('请上传门头照片,至少一张')
  expect((await add()).code).toBe('0000000')

  const look = async () =>
    (await buyer.get('/api/shoppingMall/doGetContact', { shopUserId: seller.id })).data.list
  const [seen] = await look()
  expect(seen).toMatchObject({
    shopAddress: '浙江省杭州市上城区杭海路31号',
    shopAddressTwo: '浙江省 杭州市 上城区',
    list: ['/static/one.jpg', '/static/two.jpg'],
  })
  // With 0 digits the difference has to stay below 0.5, enough to tell latitude from longitude,
  // which is about 120 here.
  expect(Number(seen!.latitude)).toBeCloseTo(30.25, 0)

  // The id on a card may be that of the store or of its owner; both have to lead to the owner's
  // store.
  for (const [code, id] of [
    ['5', seen!.id],
    ['10', seen!.id],
    ['5', seller.id],
  ]) {
    const card = `${origin}/static/share/?share=${code}&id=${id}&bindId=${buyer.id}`
    // The redirect isn't followed, so that its target can be read from the header.
    const { headers } = await fetch(card, { redirect: 'manual' })
    expect(headers.get('location')).toContain(`otherStore?in=${seller.id}&id=${seller.id}`)
  }

  const change = { ...store, id: seen!.id, shopName: '别人的店' }
  expect((await buyer.post('/api/userInfoApi/updateUserShop', change)).msg).toContain('不存在')
  await buyer.post('/api/userInfoApi/deleteUserShop', { id: seen!.id })
  // The buyer's deletion reports no fault, so the unchanged record is the proof that neither the
  // new name nor the deletion took effect.
  expect(await look()).toEqual([seen])
  await seller.post('/api/userInfoApi/deleteUserShop', { id: seen!.id })
  expect(await look()).toEqual([])
})
