import type { SpecNames } from '@contract/families/shopProductApi'
import { needs } from '@contract/rules/needs'
import { sum } from '@contract/rules/sum'
import { hasNeededPrices, stockRows, type ProductDraft } from './draft'
import { cardPrices, priceTypeOf } from './mallPrices'

/** A row of the editor that leads to a screen of its own. */
export interface MallRow {
  part: 'info' | 'colours' | 'sizes' | 'prices' | 'stock'
  label: string
  /** The shop has a word of its own for it. */
  named?: keyof SpecNames
  hint?: string
  /** Chosen so far: names, or lines that tell what is what. */
  names?: string[]
  lines?: string[]
  /** Asks for what must be there before the row opens; '' once it is. */
  first: string
  missing: boolean
  /** Refuses to publish goods without it. */
  wanted?: string
}

/** The row of name, article number and weight, in every editor. */
export const infoRow = (info: ProductDraft['info']) => ({
  label: '商品信息',
  hint: '填写名称、货号、备注',
  lines: info && [
    `商品名称：${info.name}`,
    ...(info.article_number ? [`商品货号：${info.article_number}`] : []),
    ...(info.zhonglinag ? [`商品重量：${info.zhonglinag}`] : []),
  ],
})

/** The pieces of all colours and sizes. */
export const inStock = (product: ProductDraft) =>
  sum(stockRows(product), ({ count }) => Number(count))

/** `described`: the goods have a text and a picture. */
export function mallRows(product: ProductDraft, described: boolean): MallRow[] {
  const { info, colours, sizes } = product
  const { tagPrice, marketPrice, price } = cardPrices(product)
  const sized = info && colours.length && sizes.length
  const discounted = priceTypeOf(product) === 'offer' ? '原折后价' : '折后价'
  return [
    {
      part: 'info',
      ...infoRow(info),
      first: described ? '' : '请先添加商品描述和图片',
      missing: !info?.name,
    },
    {
      part: 'colours',
      label: '颜色',
      named: 'specsOne',
      names: colours,
      first: info ? '' : needs.goodsSteps.info,
      missing: !colours.length,
      wanted: needs.product.colours,
    },
    {
      part: 'sizes',
      label: '尺码',
      named: 'specsTwo',
      names: sizes.map(({ size }) => size),
      first: info && colours.length ? '' : needs.goodsSteps.colours,
      missing: !sizes.length,
      wanted: '请填写尺码',
    },
    {
      part: 'prices',
      label: '价格设置',
      lines:
        tagPrice || marketPrice
          ? [
              `吊牌价:${tagPrice || '未设置'}`,
              `${discounted}:${marketPrice || '未设置'}`,
              ...(price ? [`优惠价:${price}`] : []),
            ]
          : undefined,
      first: sized ? '' : needs.goodsSteps.sizes,
      missing: !sizes.length || !hasNeededPrices(product),
      wanted: '请填写价格',
    },
    {
      part: 'stock',
      label: `库存(${inStock(product)})`,
      first: sized ? '' : needs.goodsSteps.sizes,
      missing: !colours.length,
    },
  ]
}
