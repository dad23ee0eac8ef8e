/*
 * Sends a seller's changes of price, parcel label and piece counts, and has the caller read the
 * order again after each. Price and label each keep an `asked` flag beside their sending; a
 * refused change reads the order anew and leaves the flag set only while that step is still open
 * to the seller. Counts have no such flag and are read again whatever the reply was.
 */
import { reactive } from 'vue'
import type { AlbumOrderGoods, AlbumOrderSize } from '@contract/families/orderApi'
import { albumSteps } from '@contract/rules/albumOrder'
import { stepIsOpen } from '@contract/rules/steps'
import { toast, whileBusy } from '@/shell/feedback'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'
import { useCourierPick } from '../useCourierPick'
import type { NewAmounts } from '../PriceChangeSheet.vue'
import { isOwedFor } from './albumScreens'
import type { PostOrder } from './reads'
import { askGoodsBack } from './goodsBack'

/**
 * Judges by the order just read, not by the one that the change began with.
 */
const mayStill = (step: 'changePrice' | 'correctParcel', { state }: PostOrder) =>
  stepIsOpen(albumSteps[step], 'seller', state)

/** A seller's changes of an order of posts: price, counts and the parcel's label. */
export function useSale(
  reload: () => Promise<PostOrder | undefined>,
  renamed: (orderId: string) => unknown,
) {
  const price = reactive({
    asked: false,
    change: useSubmitOnce(async (orderId: string, typed: NewAmounts) => {
      const reply = await whileBusy(() =>
        request.post('/api/orderApi/updateOrderAmountV2', { orderId, ...typed }),
      )
      if (!succeeded(reply)) {
        // Paid or closed meanwhile, it has no price to change any more.
        const now = await reload()
        // `&&=` can only close: what the user shut while the order was being read stays shut. A
        // reading that brings nothing doesn't prove the step closed, so the flag is then left as
        // it is.
        price.asked &&= !now || mayStill('changePrice', now)
        return
      }
      toast('修改价格成功')
      price.asked = false
      // An order that was changed may have another id.
      renamed(reply.data.orderId)
      // Comes after `renamed`, so that the caller can take up the new id before the order is read
      // under it.
      void reload()
    }),
  })

  const label = reactive({
    asked: false,
    form: { logisticsCompany: '', logisticsCode: '', logisticsNumber: '' },
    open({ logisticsCompany, logisticsCode, logisticsNumber }: PostOrder) {
      // A new object, so that typing into the form leaves the shown order alone.
      label.form = { logisticsCompany, logisticsCode, logisticsNumber }
      label.asked = true
    },
    choose: useCourierPick(({ name, code }) => {
      // Name and code change together, as both are sent; a parcel number that was already typed
      // stays.
      label.form.logisticsCompany = name
      label.form.logisticsCode = code
      label.asked = true
    }),
    save: useSubmitOnce(async (orderId: string) => {
      const reply = await whileBusy(() =>
        request.post('/api/orderApi/updateLogistics', { orderId, ...label.form }),
      )
      if (!succeeded(reply)) {
        const now = await reload()
        label.asked &&= !now || mayStill('correctParcel', now)
        return
      }
      toast('修改成功')
      label.asked = false
      await reload()
    }),
  })

  const count = useSubmitOnce(
    async (
      order: PostOrder,
      { productId }: AlbumOrderGoods,
      { color, size, sizeType, num: before }: AlbumOrderSize,
      num: number,
    ) => {
      const path = '/api/orderApi/updateOrderDetailSku'
      // On an owed order, going from 5 pieces to 3 asks whether the goods came back; going to 6
      // doesn't, and sends 0.
      const asks = num < before && isOwedFor(order)
      const goodsBack = asks ? await askGoodsBack('商品已发出，减少的商品退回了吗？') : 0
      // Compared with undefined, since 0 is an answer too: the goods did not come back.
      if (goodsBack === undefined) return
      const { orderId } = order
      const changed = { productId, color, size, sizeType: sizeType as '1' | '2' }
      const wish = { orderId, ...changed, num, goodsBack }
      await whileBusy(() => request.post(path, wish))
      await reload()
    },
  )

  return { price, label, count }
}
