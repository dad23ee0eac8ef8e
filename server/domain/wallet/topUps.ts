import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { refuse } from '../../refusal'
import { onPaid, startPayment } from './payments'
import { topUpWallet } from './wallet'

/** The most that a provider takes in one payment. */
const most = 5_000_000

/** Begins a payment into somebody's own wallet and answers the provider's order string. */
export async function payIntoWallet(
  db: Db,
  { userId }: Caller,
  { provider, cents }: { provider: 'alipay' | 'wechat'; cents: number },
) {
  if (cents <= 0) refuse('请输入充值金额')
  if (cents > most) refuse('单次充值不能超过50000元')
  return startPayment(db, { provider, purpose: 'wallet', refId: userId, cents, userId })
}

onPaid('wallet', (db, paid) => topUpWallet(db, paid.userId, paid.cents, paid))
