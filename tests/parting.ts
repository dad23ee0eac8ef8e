import { replyCodes } from '@contract/reply'
import { toCents } from '@contract/rules/money'
import type { Db } from '@server/db/connection'

interface Id {
  id: string
}

/** What people do who go for good; the server has started by then. */
export async function parting(db: Db) {
  const { transaction } = await import('@server/db/transaction')
  const { askRemoval } = await import('@server/domain/accounts/removal')
  const { transfer } = await import('@server/domain/wallet/ledger')
  const { balanceOf } = await import('@server/domain/wallet/wallet')
  const { Refusal } = await import('@server/refusal')

  /** Pays out all that somebody has, or a part. */
  async function empty({ id: owner }: Id, part?: number) {
    const cents = part ?? (await balanceOf(db, owner))
    await transfer(db, '', [
      { kind: 'wallet', owner, cents: -cents },
      { kind: 'payout', owner, cents },
    ])
  }

  /** Gives up the account, and says yes to what is asked; answers what is in the way, but for a full wallet. */
  async function leave(who: Id, agreed = ''): Promise<string> {
    const refusal = await transaction(db, (tx) => askRemoval(tx, who.id, agreed)).then(
      () => undefined,
      (error) => error,
    )
    if (!refusal) return ''
    if (!(refusal instanceof Refusal)) throw refusal
    if (refusal.code === replyCodes.asks) return leave(who, refusal.message)
    const [, left] = /钱包里还有余额，请提现￥([\d.,]+)/.exec(refusal.message) ?? []
    if (!left) return refusal.message
    // The rest is what they owe to others.
    await empty(who, toCents(left.replaceAll(',', '')))
    return leave(who, agreed)
  }

  return { empty, leave }
}
