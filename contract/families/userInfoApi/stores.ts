import { id, me, needed, pictures, text } from '../../fields'
import { answers, get, post } from '../../operation'
import { needs } from '../../rules/needs'

/** A shop of bricks and stone. */
export interface OfflineStore {
  id: string
  /** The owner of the store. */
  userId: string
  shopName: string
  contacts: string
  phone: string
  wechat: string
  /** Codes of province, city and district, and their names in one line. */
  province: string
  city: string
  region: string
  shopAddressTwo: string
  /** Street, building, room. */
  address: string
  /** The whole address. */
  shopAddress: string
  /** Its pictures, under two names, and the first of them. */
  images: string[]
  list: string[]
  image: string
  /** The name on a map, and the middle of the district under two names; "" where they aren't known. */
  name: string
  latitude: string
  longitude: string
  lat: string
  lon: string
}

const storeFields = {
  userId: me,
  shopName: needed(50, needs.store.shopName),
  province: needed(6, needs.store.region),
  city: needed(6, needs.store.region),
  region: needed(6, needs.store.region),
  address: needed(200, needs.store.address),
  contacts: needed(50, needs.store.contacts),
  phone: needed(30, needs.store.phone),
  wechat: text(50),
  image: pictures(4).refine((list) => list.length > 0, needs.store.image) as ReturnType<
    typeof pictures
  >,
}

export const stores = {
  doGetMyShopList: get({ userId: me }, answers<{ list: OfflineStore[] }>()),
  /** Of anybody's store. */
  doGetMyShopDetail: get({ shopId: id }, answers<OfflineStore>()),
  doGetUserShopHome: get({ userId: id }, answers<{ head: string; list: OfflineStore[] }>()),
  addUserShop: post(storeFields, undefined, { once: true }),
  updateUserShop: post({ ...storeFields, id }, undefined, { edits: 'doGetMyShopDetail' }),
  deleteUserShop: post({ userId: me, id }, undefined, { forgets: 'addUserShop' }),
}
