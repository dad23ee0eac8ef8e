import { watch } from 'vue'
import {
  followColours,
  followMallPrices,
  followPostPrices,
  followSizes,
  type DraftStock,
  type ProductInfo,
} from '@contract/rules/draft'
import { store } from '@/session/store'

/** The product under edit lies in the store, where an editor's sub-screens read and change it. */
export const draftStock = (): DraftStock => ({
  colorList: store.colorList,
  sizeList: store.sizeList,
  sizeListlm: store.sizeListlm || [],
  eassyShopkucun: store.eassyShopkucun,
  zuheKuCUn1: store.zuheKuCUn1,
  zuheKuCUn2: store.zuheKuCUn2,
})

export function keepStock(stock: Partial<DraftStock>) {
  if (stock.zuheKuCUn1) store.zuheKuCUn1 = stock.zuheKuCUn1
  if (stock.zuheKuCUn2) store.zuheKuCUn2 = stock.zuheKuCUn2
  if (stock.eassyShopkucun) store.commit('SET_SHOPKUCUN', stock.eassyShopkucun)
}

/** What the seller told about the product; nothing while the form was never saved. */
export function productInfo(): ProductInfo | undefined {
  const info = store.eassyShopMsg as Partial<ProductInfo> & { remarks?: string }
  if (!info || Object.keys(info).length === 0) return undefined
  const { name = '', article_number = '', zhonglinag = '' } = info
  return { name, article_number, zhonglinag, remark: info.remarks ?? info.remark ?? '' }
}

/** Size chart and after-sale picture stay for the next product, and so does `chosgroupid`. */
export function resetPostDraft() {
  store.topLeft = store.topRight = store.center = store.bottomLeft = store.bottomRight = ''
  store.watermarkList = []
  store.classifyList = []
  store.classifyNameList = []
  store.essayRulesType = '0'
  store.essayRulesList = []
  store.colorList = []
  store.sizeList = []
  store.sizeListlm = []
  store.skuList = []
  store.priceList = []
  store.teamLabelId = ''
  store.teamLabelName = ''
  store.eassyShopPrice = ''
  store.eassyShopkucun = []
  store.eassyShopkucun1 = []
  store.takePrice = ''
  store.zuheKuCUn1 = []
  store.zuheKuCUn2 = []
  store.eassyShopMsg = {}
  store.commit('SET_POPUP_FIRST', '')
}

/**
 * Keeps stock, grids and prices in step with the colours and sizes while an editor is open,
 * whichever screen changes them.
 */
export function useDraftFollowers(editor: 'album' | 'mall') {
  const colours = () => keepStock(followColours(draftStock(), editor))
  const sizes = () => {
    const draft = draftStock()
    const chosen = [...draft.sizeList, ...draft.sizeListlm]
    store.priceList =
      editor === 'mall'
        ? followMallPrices(store.priceList, chosen)
        : followPostPrices(store.priceList, chosen)
    keepStock(followSizes(draft))
  }
  // After a reload a sub-screen may have changed the draft before its editor was there again.
  if (store.colorList.length) colours()
  if (store.sizeList.length || store.sizeListlm?.length) sizes()
  // At once: a loader fills in the true counts right after the colours and sizes.
  watch(() => store.colorList, colours, { flush: 'sync' })
  watch([() => store.sizeList, () => store.sizeListlm], sizes, { flush: 'sync' })
}
