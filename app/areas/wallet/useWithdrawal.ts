/*
 * Leads an amount from typing to a request for withdrawal. Typed text is cleaned against the
 * available balance of `useWalletSummary`; `confirm` then checks balance, payment password, payee
 * and least amount before `asking` opens the password sheet. `submit` sends the amount with its
 * fee and opens the loading screen, or reads the wallet again on failure. `bind` ties a WeChat
 * identity to the wallet in between.
 */
import { computed, reactive, ref, watch } from 'vue'
import { toCents } from '@contract/rules/money'
import { payeeKinds } from '@contract/rules/wallet'
import { leastWithdrawal, withdrawalFeeText } from '@contract/rules/withdrawal'
import { isBackFromWechat, isWechatThere, signInWithWechat } from '@/platform/wechat'
import { toast, whileBusy } from '@/shell/feedback'
import { pointOut } from '@/shell/gap'
import { onShow, useDraft, useScreen } from '@/shell/screen'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'
import { cleanAmount, finishedAmount } from './amountText'
import { withdrawalOf, type Withdrawal } from './reads'
import { useWalletSummary } from './useWalletSummary'

/** From an amount to a withdrawal that is on its way to WeChat. */
export function useWithdrawal() {
  const { openScreen } = useScreen()
  const { wallet, available, held, loaded, reload } = useWalletSummary()

  const amount = useDraft('amount', '')
  const asking = ref(false)
  const digits = ref('')
  // A password sheet left open, and the digits typed in it, are gone when the screen shows again.
  onShow(cancel)

  const cents = computed(() => toCents(amount.value, 0))
  const fee = computed(() => withdrawalFeeText(cents.value))
  const hasPayee = computed(() => Boolean(wallet.value.appOpenId || wallet.value.appWxName))
  const needsPayee = computed(() => !hasPayee.value && isWechatThere())

  function type(text: string) {
    // Until the balance is loaded there is no limit, for `available` may then be an old sum or
    // "--".
    amount.value = cleanAmount(text, loaded.value ? available.value : undefined)
  }
  // Somebody may type before the balance is there, and a withdrawal leaves less of it. The amount for
  // which the sheet asks the password stays: its answer may have been lost, and is then asked again.
  watch([wallet, asking], () => {
    if (!asking.value) type(amount.value)
  })
  const finishTyping = () => (amount.value = finishedAmount(amount.value))
  // The amount is filled in even when it is too small; the toast only tells why `confirm` would
  // refuse it.
  async function takeAll() {
    if (!(await known())) return
    amount.value = available.value
    if (cents.value < leastWithdrawal) toast('提现最少1元')
  }

  async function bind() {
    const identity = await signInWithWechat('payee')
    if (!identity) return
    const { openId, unionid: unionId, nickName: name, code: wxCode } = identity
    const path = '/api/moneyApi/wxBindingOpenId'
    await whileBusy(async () => {
      await request.post(path, { openId, name, unionId, wxCode })
      // Read again while still busy, so that `hasPayee` knows the new binding before anyone can go
      // on.
      await reload()
    })
  }

  if (isBackFromWechat('payee')) void bind()

  // False when loading failed once more; callers stop there and leave everything as it was.
  async function known() {
    if (!loaded.value) await whileBusy(reload)
    return loaded.value
  }
  async function confirm() {
    if (!(await known())) return
    if (!wallet.value.isPayPassword) {
      toast('请先设置支付密码')
      return openScreen('pages/shopMall/person/changepay')
    }
    // `minOpenId` is enough to go on, though `hasPayee` doesn't count it: `submit` falls back on
    // it.
    if (needsPayee.value && !wallet.value.minOpenId) return pointOut('请先绑定微信', 'payee')
    if (cents.value < leastWithdrawal) return toast('提现最少1元')
    asking.value = true
  }
  function cancel() {
    asking.value = false
    digits.value = ''
  }

  const submit = useSubmitOnce(async (payPassword: string) => {
    const { appOpenId, minOpenId } = wallet.value
    // Both are taken before the request, so the loading screen shows what was sent, though the
    // amount is emptied by then.
    const [withdrawApplyTotal, withdrawCharge] = [amount.value, fee.value]
    const reply = await whileBusy(() =>
      request.post('/api/moneyApi/insertUserWithdraw', {
        openId: appOpenId || minOpenId,
        address: payeeKinds[appOpenId ? 'app' : 'miniProgram'],
        withdrawApplyTotal,
        withdrawCharge,
        payPassword,
      }),
    )
    // `asking` and the amount stay, so the same withdrawal can be sent again from the open sheet.
    if (!succeeded(reply)) return void reload()
    const info: Withdrawal = {
      ...withdrawalOf(reply.data),
      withdrawApplyTotal,
      withdrawCharge,
      state: 'applied',
    }
    digits.value = ''
    // An amount that stayed there would soon be taken out once more.
    amount.value = ''
    openScreen('pages/shopMall/person/cash/loading', { info })
  })

  const money = { wallet, loaded, available, held, amount, fee }
  const shown = { ...money, hasPayee, needsPayee, asking, digits }
  // `reactive` unwraps the refs: read fields off the object, since taking them apart loses their
  // updates.
  return reactive({ ...shown, type, finishTyping, takeAll, bind, confirm, cancel, submit })
}
