import {
  allocationLabel,
  factsOf,
  moveFor,
  rolesIn,
  type AllocationFacts,
  type AllocationMove,
  type SentAllocation,
} from '@contract/rules/allocation'

export type OrderButton =
  'edit' | 'cancel' | 'remove' | 'close' | 'contact' | 'address' | 'again' | 'receive' | 'ship'

interface Rule {
  text: string
  /** What must be open to the user … */
  move: AllocationMove | 'none'
  /** … and what else decides. */
  when?: (facts: AllocationFacts, isPublisher: boolean) => boolean
  /** What comes next: the filled button. */
  main?: true
}

/** The buttons below an order, in their order. */
const rules: Record<OrderButton, Rule> = {
  remove: {
    text: '删除订单',
    move: 'remove',
    when: ({ kind, state }, isPublisher) =>
      !isPublisher || state === 'done' || (kind === 'supply' && state === 'cancelled'),
  },
  close: { text: '取消', move: 'close' },
  cancel: { text: '取消交易', move: 'cancel' },
  contact: {
    text: '联系求货人',
    move: 'none',
    when: ({ kind }, isPublisher) => kind === 'demand' && !isPublisher,
  },
  edit: {
    text: '编辑',
    move: 'edit',
    when: ({ kind, state }) => kind === 'supply' && state === 'open',
    main: true,
  },
  address: {
    text: '提交地址',
    move: 'giveAddress',
    when: ({ addressed }) => !addressed,
    main: true,
  },
  receive: { text: '确认收货', move: 'receive', main: true },
  ship: { text: '确认发货', move: 'ship', main: true },
  again: {
    text: '再次发布',
    move: 'none',
    when: ({ state }, isPublisher) => isPublisher && ['done', 'cancelled'].includes(state),
    main: true,
  },
}

export function orderButtons(order: SentAllocation, ids: string[]) {
  const facts = factsOf(order)
  const isPublisher = ids.includes(order.publisherId)
  return (Object.keys(rules) as OrderButton[]).flatMap((name) => {
    const { text, move, when, main = false } = rules[name]
    const open = move === 'none' || moveFor(facts, ids, move)
    return open && (!when || when(facts, isPublisher)) ? [{ name, text, main }] : []
  })
}

/** How an order stands, for the user. */
export const labelOf = (order: SentAllocation, ids: string[]) =>
  allocationLabel(factsOf(order), ids)

/** Whether the goods are the user's to send. */
export const sends = (order: SentAllocation, ids: string[]) =>
  rolesIn(factsOf(order), ids).includes('sender')
