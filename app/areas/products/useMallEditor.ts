import { computed, ref } from 'vue'
import type { MallProductEditRecord } from '@contract/families/shoppingMall/editor'
import { singleSize, type MallPriceRow, type SkuStockRow } from '@contract/rules/draft'
import { priceColumns, type MallPriceTexts } from '@contract/rules/mallPriceTable'
import type { PriceType } from '@contract/rules/price'
import { missingBeforePublishing } from '@contract/rules/publishChecks'
import { emitEvent } from '@/shell/events'
import { toast, whileBusy } from '@/shell/feedback'
import { onClose, onShow, screenQuery, useBar, useDraft, useScreen } from '@/shell/screen'
import { store } from '@/session/store'
import { askBeforeLoss } from '@/shell/askBeforeLoss'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'
import { draftPrices } from './draftPrices'
import './events'
import { editForm, newForm, units, type MallDraft } from './mallForm'
import { draftStock, keepStock, productInfo, resetPostDraft, useDraftFollowers } from './postDraft'
import { useProductMedia } from './useProductMedia'

const split = (addresses: string | undefined) => (addresses ?? '').split(',').filter(Boolean)

/** Goods of the mall while they are made or changed. What sub-screens choose lies in the store. */
export function useMallEditor() {
  const {
    productId,
    imgLink,
    types,
    spaceAlbumId = '',
  } = screenQuery<'pages/shopMall/creatpro/creatproduct'>()
  const form = useDraft('form', () => ({
    /** Names this one publishing for the server; none yet means a fresh opening. */
    draftId: '',
    /** The product under edit, once it is loaded. */
    id: '',
    content: '',
    hide: false,
    unit: units[0]!,
    priceType: (types ?? 1) as PriceType,
  }))
  const mediaDraft = useDraft('media', () => ({
    images: split(imgLink),
    moreImages: [] as string[],
    video: '',
    taskId: '',
  }))
  const media = useProductMedia(mediaDraft)
  const marks = ref(false)
  const failed = ref(false)
  const { closeScreen, scrollTo } = useScreen()
  const bar = useBar()
  const editing = computed(() => form.value.id !== '')
  /** Goods to be changed aren't there yet: an empty form would publish them a second time. */
  const waiting = computed(() => Boolean(productId) && !editing.value)

  if (!form.value.draftId) {
    resetPostDraft()
    draftPrices.clear()
    form.value.draftId = crypto.getRandomValues(new Uint32Array(3)).join('')
  }
  useDraftFollowers('mall')
  const prices = ref<MallPriceTexts>(draftPrices.read())

  /** All that would be lost with the screen. */
  const work = () => {
    const { content, hide, unit } = form.value
    const pictures = [media.grid, media.more].map((one) => one.pictures.value.map(({ src }) => src))
    const { classifyList, priceList, specs, statement, colorList, sizeList } = store
    // Sub-screens that were saved without a change may leave their rows in another order.
    const stock = draftStock().eassyShopkucun.map((row) => [row.color, row.size, row.skuStock])
    const sorted = [classifyList, stock].map((list) => list.map(String).sort())
    const chosen = [priceList, specs, statement, productInfo(), colorList, sizeList, sorted]
    return JSON.stringify([content, hide, unit, pictures, chosen])
  }
  const untouched = useDraft('untouched', '')
  untouched.value ||= work()

  function take(record: MallProductEditRecord) {
    const priceType = Number(record.priceType) as PriceType
    const cells = record.skuStockList2.flatMap(({ list }) => list)
    const priceRows = record.skuStockList2.map(({ size, list }): MallPriceRow => ({
      size,
      list: priceColumns(priceType).map(({ kind }) => list[0]?.[kind] || '0'),
    }))
    const stockRows = cells.map(({ color, size, skuStock }): SkuStockRow => ({
      color,
      size,
      skuStock,
      loadedStock: skuStock,
      sizeType: 1,
      sizeTotal: 1,
    }))

    store.specs = record.specs
    store.statement = record.statement
    store.classifyList = record.labelList.map(({ id }) => id)
    store.classifyNameList = record.labelList.map(({ labelName }) => labelName)
    store.colorList = [...new Set(cells.map(({ color }) => color))]
    store.sizeList = record.skuStockList2.map(({ size }) => singleSize(size))
    store.priceList = priceRows
    keepStock({
      eassyShopkucun: stockRows,
      zuheKuCUn1: record.skuStockList2.map(({ size, list }) => ({
        size,
        totle: 1,
        list: list.map(({ color, skuStock }) => ({ color, num: skuStock })),
      })),
      zuheKuCUn2: [],
    })
    store.commit('SET_ESSAY_SHOPMSG', {
      name: record.productName,
      article_number: record.productCode,
      zhonglinag: record.weight,
      remarks: record.remarks,
    })
    const { tagPrice, marketPrice, price, partnerPrice } = record
    prices.value = { tagPrice, marketPrice, price, partnerPrice }
    draftPrices.save(priceRows, prices.value)
    media.load({
      images: split(record.images),
      moreImages: split(record.moreImage),
      video: record.video,
      taskId: record.taskId,
    })
    const unit = record.productUnit || units[0]!
    Object.assign(form.value, {
      id: record.id,
      content: record.content,
      hide: record.hide === '1',
      unit: units.includes(unit) ? unit : '',
      priceType,
    })
    untouched.value = work()
  }

  async function load() {
    failed.value = false
    const fields = { shopProductId: productId! }
    const reply = await request.get('/api/shoppingMall/jumpEditProduct', fields)
    if (!succeeded(reply)) return void (failed.value = true)
    take(reply.data)
    nameBar()
  }
  const nameBar = () => bar.setTitle('编辑商品')
  if (editing.value) nameBar()
  else if (productId) void load()

  /** All of the form with its pictures' addresses; nothing when a picture couldn't be sent. */
  async function draft(): Promise<MallDraft | undefined> {
    const pictures = await media.settled()
    if (!pictures) return
    return {
      ...form.value,
      ...mediaDraft.value,
      ...pictures,
      spaceAlbumId,
      specs: store.specs,
      statement: store.statement,
      info: productInfo(),
      categories: store.classifyList,
      stock: draftStock(),
      priceRows: store.priceList,
      prices: prices.value,
    }
  }

  /** Shows where something is missing: at the top, or in the rows that get their marks. */
  function refused(missing: { text: string; marks?: boolean }) {
    marks.value ||= Boolean(missing.marks)
    toast(missing.text)
    if (!form.value.content.trim() || !media.grid.count.value) scrollTo(0)
  }

  async function publish() {
    const missing = missingBeforePublishing({
      ...draftStock(),
      content: form.value.content,
      pictures: media.grid.count.value,
      hasPrices: draftPrices.rows() !== undefined,
    })
    if (missing) return refused(missing)
    const whole = await draft()
    if (!whole) return
    const sent = newForm(whole, form.value.draftId)
    if (!succeeded(await request.postJson('/api/shoppingMall/addProduct', sent))) return
    emitEvent('addProduct')
    draftPrices.clear()
    toast('发布成功')
    return leave()
  }

  async function finish() {
    if (!form.value.content.trim()) return refused({ text: '请输入内容' })
    if (!media.grid.count.value) return refused({ text: '请上传图片' })
    const whole = await draft()
    if (!whole) return
    const sent = editForm(whole, form.value.id)
    const reply = await request.postJson('/api/shoppingMall/editProduct', sent)
    if (!succeeded(reply)) return
    emitEvent('changeProductInfo', reply.data)
    toast('修改成功', { icon: 'success' })
    return leave()
  }

  function leave() {
    untouched.value = work()
    emitEvent('changeSpase')
    setTimeout(closeScreen, 1000)
    return true
  }

  askBeforeLoss(work, () => untouched.value, '商品还没有保存，确定离开吗？')
  onShow(() => {
    // Prices of a product that was given up don't pass to the next one.
    if (!editing.value && !form.value.content.trim()) draftPrices.clear()
    else if (!editing.value || draftPrices.rows()) prices.value = draftPrices.read()
  })
  onClose(() => {
    resetPostDraft()
    store.commit('SET_WHOSEE', [])
  })

  return {
    form,
    media,
    prices,
    marks,
    editing,
    waiting,
    failed,
    load,
    save: useSubmitOnce(() => whileBusy(editing.value ? finish : publish, '发布中')),
  }
}
