import type { PriceQuestion } from '@contract/families/shoppingMall/partners'
import { sumText } from '@contract/rules/sumText'
import { ask, chooseAction } from '@/shell/feedback'
import { succeeded, type Reply } from '@/server/request'

type Goods = 'all' | 'plain'

/** The goods that are meant; undefined: the seller thinks it over. */
async function askWhich({ goods, plain, example }: PriceQuestion): Promise<Goods | undefined> {
  if (!goods) return 'all'
  const { name, before, after } = example!
  const change = `“${name}”将由${sumText(before)}变为${sumText(after)}`
  if (plain === goods) {
    const agreed = await ask(`共${goods}件商品改价，例如${change}`, { ok: '确认修改' })
    return agreed ? 'all' : undefined
  }
  const choices = [
    { text: '全部商品', hint: `${goods}件商品按新折扣改价`, value: 'all' },
    {
      text: '仅没有单独定价的商品',
      hint: `${plain}件改价，${goods - plain}件保持现在的价格`,
      value: 'plain',
    },
  ] as const
  return chooseAction([...choices], { title: `修改哪些商品的价格？\n例如${change}` })
}

/** Saves discounts; before they change what buyers pay, the seller says for which goods. */
export async function saveDiscounts(
  send: (goods: Goods | 'ask') => Promise<Reply<PriceQuestion | null>>,
) {
  const asked = await send('ask')
  if (!succeeded(asked)) return asked
  const goods = await askWhich(asked.data!)
  return goods && send(goods)
}
