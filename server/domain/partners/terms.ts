import { and, eq } from 'drizzle-orm'
import type { PartnerFeeSettings, PartnerSettings } from '@contract/families/shoppingMall/partners'
import { toCents, yuan, yuanFixed } from '@contract/rules/money'
import { discountsFault, feeFault, ratesFault, type Discounts } from '@contract/rules/partner'
import { commissionRate } from '@contract/rules/price'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { partnership, partnerTerms, shop } from '../../db/schema'
import { refuse } from '../../refusal'
import { onErase } from '../accounts/leaving'
import {
  discountProducts,
  priceChange,
  type PriceChange,
  type PriceRule,
} from '../products/discounts'

type Terms = typeof partnerTerms.$inferSelect

const noTerms = {
  oneDiscountA: '',
  oneDiscountB: '',
  twoDiscountA: '',
  twoDiscountB: '',
  commissionRateOne: '',
  commissionRateTwo: '',
  price: null,
  agencyFee: null,
  single: 0,
  num: 0,
  invitationReward: 0,
} satisfies Omit<Terms, 'shopId'>

/** A change of the terms and an application by them take turns where it matters: `locked`. */
export async function partnerTermsOf(
  db: Db,
  shopId: string,
  { locked = false } = {},
): Promise<Terms> {
  const asked = db.select().from(partnerTerms).where(eq(partnerTerms.shopId, shopId))
  const [row] = await (locked ? asked.for('update') : asked)
  return row ?? { ...noTerms, shopId }
}

/** Each editor writes only what it shows. */
const write = (db: Db, shopId: string, values: Partial<Terms>) =>
  db
    .insert(partnerTerms)
    .values({ ...values, shopId })
    .onConflictDoUpdate({ target: partnerTerms.shopId, set: values })

/** The threshold fee, which has to be set before anybody can become a partner. */
export function feeOf({ price, agencyFee }: Terms) {
  if (price === null || agencyFee === null)
    return refuse('请先配置合伙人门槛金', { needsPartnerFee: true })
  return { price, agencyFee }
}

export async function partnerSettings(db: Db, shopId: string): Promise<PartnerSettings> {
  const terms = await partnerTermsOf(db, shopId)
  const [front] = await db.select().from(shop).where(eq(shop.userId, shopId))
  return {
    openDistribution: front?.openDistribution ? '1' : '0',
    openDistributionEntrance: front?.openDistributionEntrance ? '1' : '0',
    oneDiscountA: terms.oneDiscountA,
    oneDiscountB: terms.oneDiscountB,
    twoDiscountA: terms.twoDiscountA,
    twoDiscountB: terms.twoDiscountB,
    commissionRateOne: terms.commissionRateOne,
    commissionRateTwo: terms.commissionRateTwo,
  }
}

export async function partnerFee(db: Db, shopId: string): Promise<PartnerFeeSettings> {
  const { price, agencyFee, single, num, invitationReward } = await partnerTermsOf(db, shopId)
  // Before it was set, an empty form: 0 is a fee.
  if (price === null) return { price: '', agencyFee: '', single: '', num: '', invitationReward: '' }
  return {
    price: yuan(price),
    agencyFee: yuan(agencyFee),
    single: yuan(single),
    num: String(num),
    invitationReward: yuan(invitationReward),
  }
}

export async function openFunction(db: Db, { userId }: Caller, openDistribution: boolean) {
  if (openDistribution) feeOf(await partnerTermsOf(db, userId))
  await db.update(shop).set({ openDistribution }).where(eq(shop.userId, userId))
}

export const openEntrance = (db: Db, { userId }: Caller, openDistributionEntrance: boolean) =>
  db.update(shop).set({ openDistributionEntrance }).where(eq(shop.userId, userId))

/** Amounts in cents, as they were typed. */
type Fee = Record<'price' | 'agencyFee' | 'single' | 'invitationReward' | 'num', number>

export async function changeFee(db: Db, { userId }: Caller, fee: Fee) {
  const typed = {
    price: yuan(fee.price),
    agencyFee: yuan(fee.agencyFee),
    single: yuan(fee.single),
    invitationReward: yuan(fee.invitationReward),
  }
  const fault = feeFault({ ...typed, num: fee.num, rewards: true })
  if (fault) refuse(fault)
  // Partners who have joined under the old terms keep them.
  const { price } = await partnerTermsOf(db, userId, { locked: true })
  if (price !== null && (await hasPartners(db, userId))) refuse('已有合伙人加入，设置不可更改')
  await write(db, userId, fee)
}

async function hasPartners(db: Db, supplierId: string) {
  const [first] = await db
    .select({ id: partnership.id })
    .from(partnership)
    .where(and(eq(partnership.supplierId, supplierId), eq(partnership.state, 'granted')))
    .limit(1)
  return !!first
}

/** The discounts of one kind of goods, in hundredths; undefined where the editor doesn't show them. */
interface ZoneWish {
  discount?: number
  partnerDiscount?: number
  rate?: number
}

/** The commission that follows from the discounts, where nobody has typed another one. */
function rateOf(discount: string, partnerDiscount: string) {
  if (!toCents(discount) || !toCents(partnerDiscount)) return ''
  const rate = commissionRate(discount, partnerDiscount)
  return rate.startsWith('-') ? '0.00' : rate
}

/**
 * The part of the wish that is kept, and what buyers pay for goods of a kind from now on. 0 is no discount.
 * Goods with a price of their own stay at it where only the `plain` ones are meant, and where buyers pay as before.
 */
function zone(
  [discount, partnerDiscount, rate]: [string, string, string],
  wish: ZoneWish,
  goods: GoodsMeant,
): { kept: [string, string, string]; rule?: PriceRule } {
  const chosen = (now: string, typed?: number) => (typed === undefined ? now : yuan(typed || null))
  const [a, b] = [chosen(discount, wish.discount), chosen(partnerDiscount, wish.partnerDiscount)]
  // A typed rate stays when only the price for buyers changes.
  const stays = rate === rateOf(discount, partnerDiscount) ? undefined : toCents(rate)
  const wished = wish.partnerDiscount === undefined ? (wish.rate ?? stays) : wish.rate
  // A rate that a screen works out of a missing discount is nobody's wish.
  const typed = !toCents(b) && [0, 10_000].includes(wished!) ? undefined : wished
  const kept: [string, string, string] = [
    a,
    b,
    typed === undefined ? rateOf(a, b) : yuanFixed(typed),
  ]
  if (!wish.discount) return { kept }
  const changed = a !== discount
  const former = toCents(discount, 0) * 10 || 10_000
  const keepsOwn = goods === 'plain' || !changed
  return { kept, rule: { part: wish.discount * 10, former, changed, keepsOwn } }
}

/** All goods, or those without a price of their own. */
type GoodsMeant = 'all' | 'plain'

/**
 * Changes prices and commissions of the goods of the shop at once. `ask`: nothing is written, and the
 * answer says what all of them would cost.
 */
export async function changeDiscounts(
  db: Db,
  { userId }: Caller,
  wish: Record<'one' | 'two', ZoneWish>,
  goods: GoodsMeant | 'ask' = 'all',
): Promise<PriceChange | undefined> {
  const terms = await partnerTermsOf(db, userId, { locked: true })
  const meant = goods === 'ask' ? 'all' : goods
  const one = zone(
    [terms.oneDiscountA, terms.oneDiscountB, terms.commissionRateOne],
    wish.one,
    meant,
  )
  const two = zone(
    [terms.twoDiscountA, terms.twoDiscountB, terms.commissionRateTwo],
    wish.two,
    meant,
  )
  const [oneDiscountA, oneDiscountB, commissionRateOne] = one.kept
  const [twoDiscountA, twoDiscountB, commissionRateTwo] = two.kept
  const discounts: Discounts = { oneDiscountA, oneDiscountB, twoDiscountA, twoDiscountB }
  // The price for buyers may go below the one for partners, who then earn nothing.
  const fault = wish.one.partnerDiscount === undefined ? '' : discountsFault(discounts)
  const rates = { commissionRateOne: yuan(wish.one.rate), commissionRateTwo: yuan(wish.two.rate) }
  if (fault || ratesFault(rates)) refuse(fault || ratesFault(rates))
  if (goods === 'ask') {
    const regular = await priceChange(db, userId, 'regular', one.rule)
    const offers = await priceChange(db, userId, 'offer', two.rule)
    return {
      goods: regular.goods + offers.goods,
      plain: regular.plain + offers.plain,
      example: regular.example ?? offers.example,
    }
  }
  await write(db, userId, { ...discounts, commissionRateOne, commissionRateTwo })
  await discountProducts(db, userId, 'regular', one.rule)
  await discountProducts(db, userId, 'offer', two.rule)
  return undefined
}

onErase('partner terms', {
  erase: (db, userId) => db.delete(partnerTerms).where(eq(partnerTerms.shopId, userId)),
})
