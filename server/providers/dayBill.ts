import { toCents } from '@contract/rules/money'
import type { BillLine } from './paymentProvider'

type Row = (name: string) => string

const row =
  (names: string[], values: string[]): Row =>
  (name) =>
    values[names.indexOf(name)] ?? ''

/** Refunds are below zero with one provider, above with the other. */
const centsOf = (text: string) => Math.abs(toCents(text, 0))

/** Each value begins with a backtick, because names of goods may hold commas; sums follow the list. */
export function readWechatBill(file: Buffer): BillLine[] {
  const [heads = '', ...lines] = new TextDecoder().decode(file).split(/\r?\n/)
  const names = heads.split(',')
  const end = lines.findIndex((line) => !line.startsWith('`'))
  return lines.slice(0, end).map((line) => {
    const value = row(names, line.slice(1).split(',`'))
    const refundId = value('交易状态') === 'REFUND' ? value('商户退款单号') : ''
    const cents = centsOf(value(refundId ? '申请退款金额' : '订单金额'))
    return { paymentId: value('商户订单号'), refundId, cents }
  })
}

/** A zip of two tables: the sums of the day, and the list that counts, between lines of remarks. */
export async function readAlipayBill(file: Buffer): Promise<BillLine[]> {
  const { CFB } = await import('@e965/xlsx')
  const parts: { content?: Uint8Array }[] = CFB.read(file, { type: 'buffer' }).FileIndex
  const texts = parts.map(({ content }) =>
    new TextDecoder('gbk').decode(Uint8Array.from(content ?? [])),
  )
  const cells = (line: string) => line.split(',').map((cell) => cell.trim())
  for (const text of texts) {
    const lines = text.split(/\r?\n/).filter((line) => line && !line.startsWith('#'))
    const names = cells(lines[0] ?? '')
    const goods = names.indexOf('商品名称')
    if (!names.includes('商户订单号') || goods < 0) continue
    return lines.slice(1).map((line) => {
      const values = cells(line)
      // Only the name of goods can hold commas.
      values.splice(goods, values.length - names.length + 1, '')
      const value = row(names, values)
      const refundId = value('业务类型') === '退款' ? value('退款批次号/请求号') : ''
      return { paymentId: value('商户订单号'), refundId, cents: centsOf(value('订单金额（元）')) }
    })
  }
  throw new Error('Alipay sent a bill without a list')
}
