import { computed, reactive } from 'vue'
import { yuan } from '@contract/rules/money'
import { toast } from '@/shell/feedback'
import { useReading } from '@/server/reading'
import { succeeded, type Reply } from '@/server/request'
import {
  allSelected,
  chosenSize,
  groupsOf,
  orderRows,
  refusalOf,
  select,
  selectedTotals,
  type CartGroup,
  type CartItem,
  type CartSize,
} from './cartSelection'
import type { ReadGroup } from './reads'

interface Source {
  read: () => Promise<Reply<{ allTotal: number; list: ReadGroup[] }>>
  /** Tells the server how many of a size are wanted. */
  write: (item: CartItem, size: CartSize) => Promise<Reply<object | null>>
}

/** A cart, by seller: chosen, counted, and kept in step with the server. */
export function useCart({ read, write }: Source) {
  const reading = useReading(async () => {
    for (;;) {
      const changes = sent
      await changes
      const reply = await read()
      // What was counted meanwhile, the reply doesn't know yet.
      if (changes === sent) return reply
    }
  })
  const cart = reactive({
    groups: [] as CartGroup[],
    waiting: true,
    failed: reading.failed,
    /** Gone goods can be chosen only while they are taken out. */
    editing: false,
  })
  const all = computed(() => allSelected(cart.groups, cart.editing))
  const selected = computed(() => {
    const { pieces, cents } = selectedTotals(cart.groups)
    return { pieces, amount: yuan(cents) }
  })

  /** Each change waits for the one before it, so that they arrive in the order of the taps. */
  let sent: Promise<unknown> = Promise.resolve()
  /** Sizes of which the server may have another count, because its answer was lost. */
  const unsure = new Map<CartSize, CartItem>()

  async function load(before: CartGroup[] = []) {
    const now = await reading.load()
    if (now) {
      unsure.clear()
      cart.groups = groupsOf(now.list, before)
      cart.waiting = false
    }
    return now
  }

  function chooseSize({ grey }: CartGroup, item: CartItem, skuId: string) {
    const size = item.list.find((one) => one.skuId === skuId)!
    // What lies in the cart can be taken out, though it is sold out by now.
    if (!size.num && !Number(size.skuStock) && !grey) return toast('暂无库存')
    item.chosen = skuId
    item.num = Number(size.skuStock)
  }

  /** Shown at once, and taken back when the server refuses. */
  function setPieces({ grey }: CartGroup, item: CartItem, wanted: number) {
    const size = chosenSize(item)
    const refusal = refusalOf(size, wanted, grey)
    if (!size || refusal) return toast(refusal)
    const step = wanted - size.num
    if (!step) return
    const move = (by: number) => {
      size.num += by
      item.total += by
    }
    move(step)
    sent = sent.then(async () => {
      // The count as it stands by then: with later taps, and without one that was refused.
      const reply = await write(item, size)
      if (succeeded(reply)) return unsure.delete(size)
      if (!reply.code) unsure.set(size, item)
      return move(-step)
    })
  }

  /** Answers whether the server has the counts that are shown. */
  async function settled() {
    await sent
    for (const [size, item] of unsure) {
      if (!succeeded(await write(item, size))) return false
      unsure.delete(size)
    }
    return true
  }

  return {
    cart,
    all,
    selected,
    load,
    chooseSize,
    setPieces,
    settled,
    selectAll() {
      select(cart.groups, !all.value, cart.editing)
      const sellers = new Set(orderRows(cart.groups).map(({ sellerId }) => sellerId))
      if (all.value && !cart.editing && sellers.size > 1) toast('每次只能结算一家店铺，请分别下单')
    },
  }
}
