/*
 * Runs the screen of one after-sale case. Each successful read first checks whether the viewer
 * belongs on another role's screen, then picks a return address for the supplier. That address is
 * shared state: the address screen's answer, the staff chooser and the automatic pick all write
 * it, and the case actions read its id. Those actions reload through the same reading, so a step's
 * outcome shows up by rereading the case.
 */
import { reactive, ref } from 'vue'
import type { ReceivingAddress } from '@contract/families/userInfoApi'
import { addressKinds } from '@contract/rules/address'
import { lacksAddress } from '@contract/rules/afterSale'
import { isByHand } from '@contract/rules/tracking'
import { useContactCard } from '@/areas/people/contactCard'
import { storage } from '@/platform/storage'
import { chooseAction, toast, whileBusy } from '@/shell/feedback'
import { lacks } from '@/shell/gap'
import { onAnswer, onShow, useDraft, useScreen } from '@/shell/screen'
import { account } from '@/session/account'
import { useReading } from '@/server/reading'
import { request, succeeded } from '@/server/request'
import { onNotice } from '@/server/socket'
import { useCourierPick } from '../useCourierPick'
import { casePaths, type CaseRole } from './caseScreens'
import { readCase, type RefundCase } from './reads'
import { useCaseActions } from './useCaseActions'

/** A case on the screen of its buyer, of the supplier, or of the partner who sold the goods. */
export function useCase(role: CaseRole, afterSaleId: string) {
  const { openScreen, replaceScreen, closeScreen } = useScreen()
  const {
    data: shown,
    failed,
    load,
  } = useReading(() => readCase(afterSaleId), {
    onRead(one) {
      seeOwnSide(one)
      // Not awaited, so the reading doesn't wait for the address list.
      void useOwnAddress(one)
    },
  })
  onShow(() => load())
  onNotice(load)

  /** A forwarded card leads everybody to the buyer's screen. */
  function seeOwnSide({ buyId, distributorUserId }: RefundCase) {
    const { kind, userId, shopId } = account()
    if (role !== 'buyer' || buyId === userId) return
    // An 'expert' account goes to the distributor's screen whatever the ids say. Another account
    // goes there only if its shopId equals the case's distributorUserId, and otherwise to the
    // supplier's.
    const isSeller = kind === 'expert' || distributorUserId === shopId
    replaceScreen(casePaths[isSeller ? 'distributor' : 'supplier'], { id: afterSaleId })
  }

  /** Goods that staff have sold come back to their company. */
  const { kind: whose, shopId: addressOwner } = account()
  const isStaff = whose === 'staff'
  const readAddresses = (options = {}) => {
    const wish = { userId: addressOwner, type: addressKinds.receiving, limit: 50 }
    return request.get('/api/userInfoApi/doGetReceivingList', wish, options)
  }
  /** The seller's address for returns, as it is now. */
  const returnTo = ref<ReceivingAddress>()
  onAnswer('pages/shopMall/person/address/index', (address) => {
    returnTo.value = address
    // Only the id is stored. useOwnAddress looks it up in a newly read list, so it doesn't show an
    // outdated copy of the address.
    storage.set('returnAddress', address.id)
  })

  /** The one chosen last, or else the usual one, needn't be picked, also where it was added just now. */
  async function useOwnAddress(one: RefundCase) {
    // A refund without goods needs no address. A return needs one while it is 'applied', or later
    // if lacksAddress still holds.
    const isAsked = one.kind === 'return' && (one.state === 'applied' || lacksAddress(one))
    if (role !== 'supplier' || !isAsked) return
    const reply = await readAddresses({ quiet: true })
    if (!succeeded(reply)) return
    const { list } = reply.data
    const last = returnTo.value?.id ?? storage.get<string>('returnAddress')
    // An id that is no longer in the list falls back to the first entry. An empty list leaves
    // undefined, which the actions receive as "".
    returnTo.value = list.find(({ id }) => id === last) ?? list[0]
  }

  async function chooseReturnTo() {
    // Others pick on the address screen, whose choice comes back through onAnswer above; staff
    // choose from a menu here.
    if (!isStaff) return openScreen('pages/shopMall/person/address/index')
    const reply = await whileBusy(() => readAddresses())
    if (!succeeded(reply)) return
    const choices = reply.data.list.map((value) => {
      return { text: `${value.name} ${value.phone} ${value.allAddress}`, value }
    })
    if (!choices.length) return toast('公司还没有收货地址，请联系公司添加')
    // If the chooser yields nothing, the address picked before stays.
    returnTo.value = (await chooseAction(choices)) ?? returnTo.value
  }

  /** The label of the parcel with which the buyer sends the goods back. */
  const label = useDraft('label', { logisticsCode: '', name: '', logisticsNumber: '' })
  const chooseCourier = useCourierPick(({ name, code }) => {
    label.value.name = name
    label.value.logisticsCode = code
    // Must follow the two assignments, since isByHand looks at the label with its new courier.
    // Clearing keeps a number typed for the previous courier from being sent.
    if (isByHand(label.value)) label.value.logisticsNumber = ''
  })
  async function post() {
    const { logisticsCode, logisticsNumber } = label.value
    if (lacks('returnParcel', { logisticsCode })) return
    const fields = { afterSaleId, logisticsCode, logisticsNumber }
    await whileBusy(() => request.post('/api/afterSaleApi/afterSaleReturnGoods', fields))
    // Reads again whatever the reply was, so the screen shows the server's state after a refusal
    // too.
    await load()
  }

  const actions = useCaseActions({
    reload: load,
    // There is one case here, so the id that the actions pass is ignored.
    caseOf: () => shown.value,
    leave() {
      closeScreen()
      return true
    },
    own: { post },
    returnTo: () => returnTo.value?.id ?? '',
  })

  return reactive({
    shown,
    failed,
    load,
    actions,
    contact: useContactCard(),
    returnTo,
    chooseReturnTo,
    label,
    chooseCourier,
    track() {
      const { allAddress: receivingAddress } = shown.value!
      openScreen('pages/shopMall/order/logisticsafter', {
        parcels: [shown.value!],
        receivingAddress,
      })
    },
  })
}
