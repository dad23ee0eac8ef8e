import { toCents, yuan } from '@contract/rules/money'
import { priceRows, type PriceKind, type ProductDraft } from '@/areas/products/draft'
import { infoRow } from '@/areas/products/mallRows'
import { postColumns } from './postColumns'
import { postModes, type PostMode } from './postModes'

/** A row of the editor that leads to a screen of its own. */
export interface PostRow {
  part: 'info' | 'colours' | 'sizes' | 'prices' | 'stock'
  label: string
  hint?: string
  names?: string[]
  lines?: string[]
  /** The words that ask for something before the row opens; '' once that is there. */
  first: string
  /** The words that say what the mall still lacks; '' for nothing. */
  lacks: string
}

/** The mall sells the single sizes, each of which needs one. */
const hasTagPrices = (product: ProductDraft) =>
  priceRows(product).every(({ type, prices }) => type === 2 || toCents(prices.tag, 0) > 0)

/** The price that was typed for all sizes, or the lowest of theirs. */
function shownPrice(product: ProductDraft, kind: PriceKind) {
  const ofSizes = priceRows(product).map(({ prices }) => toCents(prices[kind], 0))
  const typed = toCents(product.prices[kind], 0)
  const set = ofSizes.filter((price) => price > 0)
  return yuan(typed || (set.length ? Math.min(...set) : undefined))
}

export function postRows(
  product: ProductDraft,
  mode: PostMode,
  { described, isVideo }: { described: boolean; isVideo: boolean },
): PostRow[] {
  const { info, colours, sizes } = product
  const { first } = postModes[mode]
  const named = (type: 1 | 2) => sizes.filter((size) => size.type === type).map(({ size }) => size)
  const [single, packs] = [named(1), named(2)]
  const sized = info && colours.length && sizes.length
  const prices = postColumns.map(({ kind, label }) => ({
    label: kind === 'custom' ? product.customName || '特殊价' : label,
    price: shownPrice(product, kind),
  }))
  return [
    {
      part: 'info',
      ...infoRow(info),
      first: described ? '' : `请先添加想法和${isVideo ? '视频' : '图片'}`,
      lacks: info?.name ? '' : '（未填写）',
    },
    {
      part: 'colours',
      label: '颜色',
      names: colours,
      first: info ? '' : '请先添加商品信息',
      lacks: colours.length ? '' : '（未填写）',
    },
    {
      part: 'sizes',
      label: '尺码',
      lines: [
        ...(single.length ? [`单码：${single.join('、')}`] : []),
        ...(packs.length ? [`整首：${packs.join('、')}`] : []),
      ],
      first: info && colours.length ? '' : first.sizes,
      lacks: single.length ? '' : '（未填写单码）',
    },
    {
      part: 'prices',
      label: mode === 'new' ? '尺码价格设置' : '价格设置',
      lines: prices.some(({ price }) => price)
        ? prices.map(({ label, price }) => `${label}:${price || '未设置'}`)
        : undefined,
      first: sized ? '' : first.sized,
      lacks: hasTagPrices(product) && shownPrice(product, 'tag') ? '' : '（未设置吊牌价）',
    },
    {
      part: 'stock',
      label: '库存设置',
      first: sized ? '' : first.sized,
      lacks: sized ? '' : '（未填写）',
    },
  ]
}
