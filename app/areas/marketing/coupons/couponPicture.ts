import { accent } from '@contract/rules/accent'
import { newSheet, sheetWidth } from '@/areas/sharing/sheet'

interface Told {
  /** In yuan; "" for a free order, which `title` names. */
  amount: string
  title?: string
  condition: string
  period: string
  /** Leads to the coupon, as a code on the picture. */
  link?: string
}

const height = 300
const code = 92

/** The picture of a card or a poster that brings a coupon: a ticket on a coloured ground. */
export function couponPicture({ amount, title = '', condition, period, link }: Told) {
  const sheet = newSheet()
  const middle = link ? 130 : sheetWidth / 2
  const words = (size: number, colour: string, weight = 400) => ({ size, colour, weight })
  sheet.ground({ x: 0, y: 0, width: sheetWidth, height }, accent)
  sheet.text(['送您一张优惠券'], sheetWidth / 2, 22, words(22, '#fff', 700), 'center')
  sheet.ground({ x: 20, y: 76, width: sheetWidth - 40, height: 168 }, '#fff', 14)
  const worth = title || `￥${amount}`
  const size = worth.length > 7 ? 34 : 48
  sheet.text([worth], middle, 96, words(size, accent, 700), 'center')
  sheet.text([condition], middle, 168, words(17, '#1d2129'), 'center')
  sheet.text([period], middle, 202, words(12, '#667080'), 'center')
  if (link) {
    const x = sheetWidth - 40 - code
    sheet.code(link, { x, y: 98 }, code)
    sheet.text(['长按识别领取'], x + code / 2, 198, words(12, '#667080'), 'center')
  }
  sheet.text(['领取后可在店铺下单时使用'], sheetWidth / 2, 256, words(14, '#ffe1d6'), 'center')
  return sheet.finish(height)
}
