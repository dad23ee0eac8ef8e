/*
 * Turns a row of money paid in ahead, a partner's or a member's, into one shape for both: id,
 * head, name, sign, day, the sums paid and left, and a list of named facts. The lists come from
 * two tables that pair a label with a reader of the row, and what was used of a partner's money is
 * worked out from paid and left.
 */
import type { MemberStoredValue, PartnerGoodsPayment } from '@contract/families/storedValueApi'
import { toCents, yuanFixed } from '@contract/rules/money'

type Facts<Row> = readonly (readonly [name: string, fact: (row: Row) => string])[]

/**
 * "2024-03-05 10:20:00" becomes "2024.03.05"; a text without a space is taken whole.
 */
const day = (time: string) => time.split(' ')[0]!.replaceAll('-', '.')
/**
 * Subtracted in whole cents, so no fractions of a float remain: 100 less 30.5 is 10000 - 3050 =
 * 6950 cents.
 */
const used = (all: string, left: string) => yuanFixed(toCents(all, 0) - toCents(left, 0))

/** All that a shop reads of a partner's money, and of a customer's. */
const partnerFacts: Facts<PartnerGoodsPayment> = [
  ['货款金额(¥)', ({ price }) => price],
  ['品牌代理金(¥)', ({ agencyFee }) => agencyFee],
  ['付款时间', ({ createTime }) => day(createTime)],
  ['已使用货款(¥)', ({ price, surplusPrice }) => used(price, surplusPrice)],
  ['剩余货款(¥)', ({ surplusPrice }) => surplusPrice],
  ['已使用品牌代理金(¥)', ({ agencyFee, surplusAgencyFee }) => used(agencyFee, surplusAgencyFee)],
  ['剩余品牌代理金(¥)', ({ surplusAgencyFee }) => surplusAgencyFee],
]
const memberFacts: Facts<MemberStoredValue> = [
  ['储值金额(¥)', ({ storedValuePrice }) => storedValuePrice],
  ['赠送金额(¥)', ({ givePrice }) => givePrice],
  ['储值时间', ({ createTime }) => day(createTime)],
  ['已使用储值金(¥)', ({ usedBalance }) => usedBalance],
  ['剩余储值金(¥)', ({ surplusBalance }) => surplusBalance],
  ['已使用赠送金(¥)', ({ usedGive }) => usedGive],
  ['剩余赠送金(¥)', ({ surplusGive }) => surplusGive],
  ['邀请人', ({ staffName }) => staffName || '暂无'],
]

/**
 * `payerOf` tells the two apart by the key `userId` alone, so a member's row must not carry one.
 */
export type Payer = PartnerGoodsPayment | MemberStoredValue

const told = <Row>(facts: Facts<Row>, row: Row) =>
  facts.map(([name, fact]) => [name, fact(row)] as const)

/** Somebody who has paid in ahead: what is left first, and all the rest on a tap. */
export const payerOf = (row: Payer) =>
  'userId' in row
    ? {
        id: row.userId,
        head: row.userHead,
        name: row.userName,
        sign: '合伙人',
        day: day(row.createTime),
        paid: row.price,
        left: row.surplusPrice,
        facts: told(partnerFacts, row),
      }
    : {
        id: row.memberId,
        head: row.memberHead,
        name: row.memberName,
        sign: '会员',
        day: day(row.createTime),
        paid: row.storedValuePrice,
        left: row.surplusBalance,
        facts: told(memberFacts, row),
      }
