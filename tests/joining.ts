import type { Person } from './people'

const payPassword = '123456'
export const form = {
  name: '林小满',
  phone: '13800000001',
  wechat: '',
  address: '杭州文三路1号',
}

/** Takes money ahead from customers, partners and experts. */
export async function openToAll(shop: Person) {
  const offer = { rechargePrice: 150, givePrice: 9, openRecharge: 1 } as const
  await shop.post('/api/storedValueApi/updateShopStoredValueDetail', offer)
  const fee = { price: 300, agencyFee: 0, single: 0, num: 0, invitationReward: 0 }
  await shop.post('/api/storedValueApi/updateShopAgencyPriceSet', fee)
  await shop.post('/api/shoppingMall/setDistributionSwitch', { isOpen: true })
  await shop.post('/api/expertApi/editMyConfig', {
    id: '',
    thresholdAmount: 100,
    invitationReward: 0,
    commissionRate: 10,
    couponNum: 0,
    isPush: false,
  })
}

export const storeValue = (who: Person, shop: Person, payType: '2' | '4' = '4') =>
  who.post('/api/storedValueApi/submitOrder', {
    shopId: shop.id,
    rechargePrice: 150,
    givePrice: 9,
    payType,
    payPassword,
  })

export const becomeExpert = (who: Person, shop: Person, payType: '2' | '4' = '4') =>
  who.post('/api/expertApi/becomeExpert', {
    ...form,
    shopId: shop.id,
    price: 100,
    payType,
    payPassword,
  })

export const becomePartner = (who: Person, shop: Person, payType: '2' | '4' | '5' = '4') =>
  who.post('/api/shoppingMall/distributorApplicationByCompany', {
    ...form,
    shopUserId: shop.id,
    payType,
    payPassword,
    price: 300,
  })
