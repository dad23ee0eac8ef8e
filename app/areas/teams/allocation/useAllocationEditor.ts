/*
 * Keeps a post while it is written, and publishes it as a new one or, with `old`, again. Form,
 * contact and pictures are three separate states; `work` turns them into one string, and its
 * difference from `untouched` tells that something would be lost. Whatever fills them without the
 * user's doing must therefore renew `untouched` as well. After a successful publishing the post is
 * announced to the group and the screen closes.
 */
import { watch } from 'vue'
import type { ReceivingAddress } from '@contract/families/userInfoApi'
import { allocationKinds, type AllocationKind } from '@contract/rules/allocation'
import { toCents, yuan } from '@contract/rules/money'
import type { Allocation } from '../reads'
import { announce } from './goodsCard'
import { picturesOf } from './words'
import { usePictureUploads } from '@/server/pictureUploads'
import { request, succeeded } from '@/server/request'
import { store } from '@/session/store'
import { askBeforeLoss } from '@/shell/changes'
import { toast, whileBusy } from '@/shell/feedback'
import { pointOut } from '@/shell/gap'
import { formatDate } from '@/shell/formatDate'
import { onAnswer, useDraft, useScreen } from '@/shell/screen'
import { useSubmitOnce } from '@/shell/submitOnce'

/** The goods with their freight; "" as long as a price or a number is missing. */
const totalOf = ({ skuPrice, num, freight }: Record<'skuPrice' | 'num' | 'freight', string>) => {
  // A price of 12.50, 3 pieces and a freight of 8 make 1250 * 3 + 800 = 4550 cents. An empty
  // number counts as 0 and an unreadable one as NaN; neither is above 0, so both give "".
  const goods = toCents(skuPrice, 0) * Number(num)
  return goods > 0 ? yuan(goods + toCents(freight, 0)) : ''
}

const formOf = (old?: Allocation) => ({
  proCode: old?.proCode ?? '',
  color: old?.color ?? '',
  size: old?.size ?? '',
  num: old?.num ?? '',
  skuPrice: old?.skuPrice ?? '',
  freight: old?.freight ?? '',
  orderPrice: old?.orderPrice ?? '',
  remark: old?.remark ?? '',
})

/** The address of the publisher's side: sought goods come to it, offered ones leave from it. */
const contactOf = (kind: AllocationKind, old?: Allocation) =>
  kind === 'demand'
    ? {
        id: old?.receivingId ?? '',
        name: old?.receivingName ?? '',
        phone: old?.receivingPhone ?? '',
        address: old?.receivingAddress ?? '',
      }
    : {
        id: old?.supplierId ?? '',
        name: old?.supplierName ?? '',
        phone: old?.supplierPhone ?? '',
        address: old?.supplierAddress ?? '',
      }
type Contact = ReturnType<typeof contactOf>

/**
 * The same contact is sent under receiving names for a demand and under supplier names for a
 * supply, the mirror of `contactOf`.
 */
const addressFields = (kind: AllocationKind, { id, name, phone, address }: Contact) =>
  kind === 'demand'
    ? { receivingId: id, receivingName: name, receivingPhone: phone, receivingAddress: address }
    : { supplierId: id, supplierName: name, supplierPhone: phone, supplierAddress: address }

/** A post on its way to the square; `old` is one that is changed or published again. */
export function useAllocationEditor(kind: AllocationKind, teamId: string, old?: Allocation) {
  const { closeSoon } = useScreen()
  const form = useDraft('form', () => formOf(old))
  // Reckoned until somebody types another one.
  watch(
    () => totalOf(form.value),
    (total, before) => {
      // The price follows only while it equals the previous total. If the total was 45.50 and
      // somebody typed 40, the two differ and the 40 stays through later changes.
      if (form.value.orderPrice === before) form.value.orderPrice = total
    },
  )
  /** The old post's address at first: a changed remark doesn't send a parcel elsewhere. */
  const contact = useDraft('contact', () => contactOf(kind, old))
  const uploads = usePictureUploads({
    max: 4,
    keptAs: 'pictures',
    path: '/upload/uploadFileAsyncImage',
    stored: old ? picturesOf(old) : [],
  })
  const take = ({ id, name, phone, allAddress: address }: ReceivingAddress) =>
    (contact.value = { id, name, phone, address })
  onAnswer('pages/my/address/address', take)
  onAnswer('pages/changepro/piliang', (chosen) => {
    // An empty choice leaves the pictures alone; any other replaces them all.
    if (!chosen.length) return
    uploads.pictures.value = []
    chosen.forEach(uploads.add)
  })

  async function readContact() {
    const { userId } = store.userInfo
    const asked = { userId, type: '1', limit: 10, offset: 1 } as const
    const path = '/api/userInfoApi/doGetReceivingList'
    const reply = await request.get(path, asked, { quiet: true })
    const first = succeeded(reply) ? reply.data.list[0] : undefined
    // The user may have picked an address while the request was under way, and that one wins.
    if (!first || contact.value.id) return
    // Has to be asked before `take`, which changes the contact and with it the result of `work`.
    const isTyped = work() !== untouched.value
    take(first)
    // An address filled in by itself is no change of the user's. If they had already typed
    // something, the old mark stays, so that their text still counts as unsaved.
    if (!isTyped) untouched.value = work()
  }
  // Runs before `work` and `untouched` are defined below. That holds because `readContact` uses
  // them only after its first await; using them earlier would throw.
  if (!contact.value.id) void readContact()

  // A string, so that two states can be compared by value with a plain `!==`.
  const work = () =>
    JSON.stringify([form.value, contact.value, uploads.pictures.value.map(({ src }) => src)])
  const untouched = useDraft('untouched', work)
  askBeforeLoss(work, () => untouched.value)

  const publish = useSubmitOnce(async () => {
    if (!contact.value.id) return pointOut('请填写收货地址', 'contact')
    const images = await whileBusy(() => uploads.settled(), '图片上传中')
    // Stops only when there is no list at all; an empty list passes, and the post goes out without
    // pictures.
    if (!images) return
    const type = allocationKinds[kind]
    const sent = { ...form.value, ...addressFields(kind, contact.value), type, teamId, images }
    const reply = await whileBusy(() =>
      old
        ? request.post('/api/demandGoodsOrderApi/publishAgain', { ...sent, id: old.id })
        : request.post('/api/demandGoodsOrderApi/addDemandGoodsOrder', sent),
    )
    if (!succeeded(reply)) return
    // Marks the published state as kept before the screen closes, so leaving has nothing to ask
    // about.
    untouched.value = work()
    toast('发布成功', { icon: 'success' })
    // Uses the id from the reply, so it can only follow a successful request. Without a picture
    // `proimg` is "", and `announce` then sends no card.
    announce({
      ...form.value,
      type,
      teamId,
      demandGoodsOrderId: reply.data.id,
      proimg: images[0] ?? '',
      time: formatDate(Date.now(), 'yyyy-M-d hh:mm:ss'),
      kdname: contact.value.name,
      kdphone: contact.value.phone,
      kdaddress: contact.value.address,
    })
    return closeSoon()
  })
  return { form, contact, uploads, publish }
}
