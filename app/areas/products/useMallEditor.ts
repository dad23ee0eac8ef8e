/*
 * Runs the editor in which mall goods are made or changed. Product, form and media hold the work;
 * `rows`, `gap` and `waiting` are computed from them for the screen. With a `productId` the goods
 * are read and put into these three, otherwise they start from an empty draft. Saving checks for a
 * gap, waits for the uploads, then publishes or edits, tells other screens by an event and closes.
 * `untouched` holds the work as it was last read or saved, and a difference from it makes leaving
 * ask first.
 */
import { computed, ref, watch } from 'vue'
import type { MallProductEditRecord } from '@contract/families/shoppingMall/editor'
import { needs } from '@contract/rules/needs'
import { storage } from '@/platform/storage'
import { emitEvent } from '@/shell/events'
import { ask, toast, whileBusy } from '@/shell/feedback'
import { pointOut } from '@/shell/gap'
import { screenQuery, useBar, useDraft, useScreen } from '@/shell/screen'
import { askBeforeLoss } from '@/shell/changes'
import { useReading } from '@/server/reading'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'
import { newDraftId } from '@/server/merging'
import { isOvertaken } from '@/server/overtaken'
import { emptyDraft } from './draft'
import './events'
import {
  newForm,
  sentNewProduct,
  productFacts,
  mallFormOf,
  draftOfProduct,
  sentProduct,
  type MallForm,
} from './mallForm'
import { mallColumns } from './mallPrices'
import { inStock, mallRows } from './mallRows'
import { usePayHelp } from './payHelp'
import { productOf } from './productWords'
import { useOwnProduct } from './useProduct'
import { useOthersWork } from './useOthersWork'
import { useProductMedia } from './useProductMedia'

/**
 * Splitting "" gives one empty address, so the filter is needed to get an empty list; 'a,,b' gives
 * two.
 */
const split = (addresses: string) => addresses.split(',').filter(Boolean)
const mediaOf = ({ images, moreImage, video, taskId }: MallProductEditRecord) => ({
  images: split(images),
  moreImages: split(moreImage),
  video,
  taskId,
})
/** A new product begins with the size chart and after-sale picture of the one before. */
const lastPictures = () => ({ specs: '', statement: '', ...storage.get('productPictures') })

/** Goods of the mall while they are made or changed. */
export function useMallEditor() {
  const {
    id: productId,
    productType = 'regular',
    spaceAlbumId = '',
    category,
  } = screenQuery<'pages/shopMall/creatpro/creatproduct'>()
  const product = useOwnProduct(() => ({
    ...emptyDraft(mallColumns(productType)),
    ...lastPictures(),
    categories: category ? [category] : [],
  }))
  const form = useDraft('form', () => newForm(spaceAlbumId))
  // Only an empty id is filled, so a draft that has one keeps it.
  form.value.draftId ||= newDraftId()
  const media = useProductMedia()
  const marks = ref(false)
  const { failed, load: read } = useReading(() =>
    request.get('/api/shoppingMall/jumpEditProduct', { shopProductId: productId! }),
  )
  const { closeSoon, openScreen } = useScreen()
  const payHelp = usePayHelp()
  const bar = useBar()
  // Goes by the id in the form, not by the address of the screen, so it turns true only once the
  // goods have been taken in.
  const editing = computed(() => form.value.id !== '')
  /** Goods to be changed aren't there yet: an empty form would publish them a second time. */
  const waiting = computed(() => Boolean(productId) && !editing.value)
  const described = computed(() => Boolean(form.value.content.trim() && media.grid.count.value))
  const rows = computed(() => mallRows(product.value, described.value))

  /** All that would be lost with the screen; the order of categories means nothing. */
  const work = () => {
    // Sorts a copy, since sorting in place would reorder the seller's own categories.
    const categories = [...product.value.categories].sort((a, b) => (a.id < b.id ? -1 : 1))
    return JSON.stringify(sentProduct(form.value, media.shown(), { ...product.value, categories }))
  }
  const untouched = useDraft('untouched', '')
  // Filled only when empty. Replacing a baseline that is already there would make earlier changes
  // count as saved.
  untouched.value ||= work()

  const { take, takeOthers } = useOthersWork({
    product,
    form,
    media,
    read,
    partsOf: (record: MallProductEditRecord, before: MallForm) => ({
      product: draftOfProduct(record),
      form: mallFormOf(record, before),
      media: mediaOf(record),
    }),
    factsOf: productFacts,
    // Runs after product, form and media have been filled, so the baseline is what the server has.
    // When takeOthers then merges the seller's own changes back in, they count as unsaved.
    onTake: () => (untouched.value = work()),
  })

  async function load() {
    const record = await read()
    if (!record) return
    take(record)
    nameBar()
  }
  const nameBar = () => bar.setTitle('编辑商品')
  // If the form already holds the goods, they aren't read again, because take would overwrite what
  // was changed in them.
  if (editing.value) nameBar()
  else if (productId) void load()

  /** The first thing that keeps the goods from being sent; new ones need all their rows. */
  const gap = computed(() => {
    if (!form.value.content.trim()) return { text: needs.product.content, field: 'content' }
    if (!media.grid.count.value) return { text: needs.product.images, field: 'images' }
    // Goods being edited skip this check; for them only the text and a picture are demanded.
    const empty = editing.value ? undefined : rows.value.find((row) => row.missing && row.wanted)
    if (empty?.first) return { text: empty.first }
    return empty && { text: empty.wanted!, field: empty.part }
  })

  async function send() {
    if (gap.value) {
      marks.value = true
      pointOut(gap.value.text, gap.value.field)
      return undefined
    }
    // Only new goods are asked about. With '填写库存' the stock screen opens and nothing is sent; with
    // '直接发布' they are published at a stock of 0.
    if (!editing.value && !inStock(product.value)) {
      const answers = { ok: '填写库存', cancel: '直接发布' }
      if (await ask('库存为0，买家还不能购买', answers)) return openScreen('pages/essay/essayGuige')
    }
    // The uploads must be through first, as the request takes its pictures from `stored`. If they
    // can't be finished, the editor stays open with all its work.
    const stored = await media.settled()
    if (!stored) return undefined
    const parts = [form.value, stored, product.value] as const
    const saved = editing.value ? await edited(...parts) : await published(...parts)
    if (!saved) return undefined
    // Must come before closing, or the saved work would still differ from the baseline and the
    // seller would be asked about losing it.
    untouched.value = work()
    if (spaceAlbumId) emitEvent('spaceGoodsChanged')
    return closeSoon()
  }
  async function published(...parts: Parameters<typeof sentNewProduct>) {
    const reply = await request.postJson('/api/shoppingMall/addProduct', sentNewProduct(...parts))
    if (!succeeded(reply)) return false
    emitEvent('addProduct')
    // The goods are stored by now, so trouble with payment only changes what the seller is told;
    // the result is true whatever the answer.
    const { payTrouble } = reply.data
    const choice = { title: '发布成功', ok: '去联系', cancel: '知道了' }
    if (!payTrouble) toast('发布成功')
    else if (await ask(payTrouble, choice)) await payHelp()
    return true
  }
  async function edited(...parts: Parameters<typeof sentProduct>) {
    const sent = { ...sentProduct(...parts), id: form.value.id }
    const reply = await request.postJson('/api/shoppingMall/editProduct', sent)
    // Brings in what others saved and merges it with the work here. Nothing is sent again by
    // itself; the seller has to save once more.
    if (isOvertaken(reply)) await takeOthers()
    if (!succeeded(reply)) return false
    emitEvent('changeProductInfo', productOf(reply.data))
    toast('修改成功', { icon: 'success' })
    return true
  }

  askBeforeLoss(work, () => untouched.value, '商品还没有保存，确定离开吗？')
  // Runs at once and at each change of either picture, saved or not, so the next new product
  // starts with the latest ones.
  watch(
    () => [product.value.specs, product.value.statement],
    ([specs, statement]) => storage.set('productPictures', { specs, statement }),
    { immediate: true },
  )

  return {
    product,
    rows,
    form,
    media,
    marks,
    gap,
    editing,
    waiting,
    failed,
    load,
    save: useSubmitOnce(() => whileBusy(send, '发布中')),
  }
}
