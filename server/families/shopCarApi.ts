import { shopCarApi } from '@contract/families/shopCarApi'
import { answer } from '../answer'
import { soon } from '../soon'

export default answer(shopCarApi, soon(shopCarApi, 'insertShopCar'))
