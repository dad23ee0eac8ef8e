import type { MemberStoredValue, PartnerGoodsPayment } from '@contract/families/storedValueApi'
import { toCents, yuanFixed } from '@contract/rules/money'

type Columns<Row> = readonly (readonly [head: string, cell: (row: Row) => string])[]

const day = (time: string) => time.split(' ')[0]!.replaceAll('-', '.')
const used = (all: string, left: string) => yuanFixed(toCents(all, 0) - toCents(left, 0))

/** The columns in which a shop reads of its partners' money, and of its customers'. */
export const partnerColumns: Columns<PartnerGoodsPayment> = [
  ['货款金额(¥)', ({ price }) => price],
  ['品牌代理金(¥)', ({ agencyFee }) => agencyFee],
  ['付款时间', ({ createTime }) => day(createTime)],
  ['已使用货款(¥)', ({ price, surplusPrice }) => used(price, surplusPrice)],
  ['剩余货款(¥)', ({ surplusPrice }) => surplusPrice],
  ['已使用品牌代理金(¥)', ({ agencyFee, surplusAgencyFee }) => used(agencyFee, surplusAgencyFee)],
  ['剩余品牌代理金(¥)', ({ surplusAgencyFee }) => surplusAgencyFee],
]
export const memberColumns: Columns<MemberStoredValue> = [
  ['储值金额(¥)', ({ storedValuePrice }) => storedValuePrice],
  ['赠送金额(¥)', ({ givePrice }) => givePrice],
  ['储值时间', ({ createTime }) => day(createTime)],
  ['已使用储值金(¥)', ({ usedBalance }) => usedBalance],
  ['剩余储值金(¥)', ({ surplusBalance }) => surplusBalance],
  ['已使用赠送金(¥)', ({ usedGive }) => usedGive],
  ['剩余赠送金(¥)', ({ surplusGive }) => surplusGive],
  ['邀请人', ({ staffName }) => staffName || '暂无'],
]
