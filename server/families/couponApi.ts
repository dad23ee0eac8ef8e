import { couponApi } from '@contract/families/couponApi'
import { answer } from '../answer'
import { drawBlindBox, hasDrawn } from '../domain/gifts'

export default answer(couponApi, {
  async doGetBlindBoxLotteryStatus({ shopId }, { caller, db }) {
    return { receive: await hasDrawn(db, caller.userId, shopId) }
  },
  receiveBlindBox: ({ shopId }, { caller, db }) => drawBlindBox(db, caller, shopId),
})
