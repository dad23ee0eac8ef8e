/*
 * Follows the papers of one shop from handing in to approval and looks at them as a guest and as
 * the owner.
 */
import { expect, test } from 'vitest'
import { testServer } from '../../../tests/server'
import { upload } from '../../db/schema'
import { now } from '../../clock'

const { people, db } = await testServer()

test('others learn of a shop’s papers the name and the licence, once they are approved', async () => {
  const { shop, guest } = await people({ shop: {}, guest: {} })
  const files = ['front', 'back', 'bank'].map((name) => `/papers/${name}${shop.id}.jpg`)
  const licence = '/media/2027-01/licence.jpg'
  // The files are recorded as uploads of the shop itself before the form names their addresses.
  const own = { userId: shop.id, bytes: 1, time: now() }
  await db
    .insert(upload)
    .values([...files, licence].map((address) => ({ ...own, address, secret: 'secret' })))
  const form = {
    realName: '林夕',
    businessLicense: licence,
    bankPhone: '13800000001',
    cardFront: files[0]!,
    cardBack: files[1]!,
    bankCar: files[2]!,
    userPhone: '13800000002',
  }
  // Sends the full form with single fields replaced, so each case shows just what differs.
  const handIn = (changed = {}) =>
    shop.post('/api/userInfoApi/openCertificates', { ...form, ...changed })
  const seen = async (by: typeof guest) => {
    const of = { userId: shop.id }
    return (await by.get('/api/userInfoApi/doGetCertificatesDetail', of)).data
  }
  // The incomplete form must not count as handed in, or the complete one after it would meet the
  // refusal for papers under review.
  expect((await handIn({ bankCar: '' })).msg).toBe('请上传银行卡')
  expect((await handIn()).code).toBe('0000000')
  expect((await handIn()).msg).toBe('资料正在审核中，请耐心等待')
  expect(await seen(guest)).toMatchObject({ realName: '', certificatesState: '1' })

  const { decideOnPapers } = await import('./papers')
  await decideOnPapers(db, shop.id, 'granted')
  // The first decision ended the waiting state, so a second one is refused, even though it
  // differs.
  await expect(decideOnPapers(db, shop.id, 'refused')).rejects.toThrow('该资料已审核')
  // Compares the whole answer: the secret fields are present but empty, so a field that leaks or
  // is added fails the test.
  expect(await seen(guest)).toEqual({
    realName: '林夕',
    businessLicense: licence,
    certificatesState: '2',
    cardFront: '',
    cardBack: '',
    bankCar: '',
    bankPhone: '',
    userPhone: '',
  })
  const shown = await seen(shop)
  // The owner gets an address with a time limit and a signature instead of the plain one that was
  // handed in. The form goes back with it below, which also shows that approved papers may be
  // handed in again.
  expect(shown.cardFront).toMatch(/^\/papers\/front\d+\.jpg\?until=\d+&sign=/)
  // What was shown may be sent back as it is.
  expect((await handIn(shown)).code).toBe('0000000')
})
