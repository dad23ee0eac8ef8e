/*
 * Decides which buttons stand below an order for a user known by one or more ids. An order is
 * first reduced by `factsOf` to what the shared allocation rules need. A button then appears when
 * its move is open under those rules and its own `when`, if it has one, agrees. The label of an
 * order and `isMoveOpen` go through the same facts.
 */
import {
  allocationLabel,
  moveFor,
  type AllocationFacts,
  type AllocationMove,
} from '@contract/rules/allocation'
import { keysOf } from '@contract/rules/steps'
import type { Allocation } from '../reads'

export type OrderButton =
  'edit' | 'cancel' | 'remove' | 'close' | 'contact' | 'address' | 'again' | 'receive' | 'ship'

interface Rule {
  text: string
  /** The move that must be open to the user … */
  move: AllocationMove | 'none'
  /** … and a further condition. */
  when?: (facts: AllocationFacts, isPublisher: boolean, inTeam: boolean) => boolean
  /** The filled button, for the next thing to do. */
  main?: true
}

type Trade = Pick<
  Allocation,
  'type' | 'state' | 'publisherId' | 'receiverId' | 'receivingId' | 'inTeam'
>
/**
 * An empty `receivingId` means that no address has been given yet.
 */
const factsOf = ({ type, state, publisherId, receiverId, receivingId }: Trade) => ({
  kind: type,
  state,
  publisherId,
  takerId: receiverId,
  addressed: Boolean(receivingId),
})

/** The buttons below an order, in their order. */
const rules: Record<OrderButton, Rule> = {
  remove: {
    text: '删除订单',
    move: 'remove',
    // The taker needs only the open move. The publisher also needs a finished order or a cancelled
    // supply: a cancelled demand offers them '再次发布' but not this.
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
    // Goes away once an address is there, even if the move itself is still open.
    when: ({ addressed }) => !addressed,
    main: true,
  },
  receive: { text: '确认收货', move: 'receive', main: true },
  ship: { text: '确认发货', move: 'ship', main: true },
  again: {
    text: '再次发布',
    move: 'none',
    // Publishing again needs a team to publish in, so a publisher who is no longer in it doesn't
    // get the button.
    when: ({ state }, isPublisher, inTeam) =>
      isPublisher && inTeam && ['done', 'cancelled'].includes(state),
    main: true,
  },
}

export function allocationButtons(order: Trade, ids: string[]) {
  const facts = factsOf(order)
  const isPublisher = ids.includes(order.publisherId)
  const isShown = ({ move, when }: Rule) =>
    (move === 'none' || Boolean(moveFor(facts, ids, move))) &&
    (!when || when(facts, isPublisher, order.inTeam))
  // The sequence of keys in `rules` is the sequence on the screen; moving an entry there moves its
  // button.
  return keysOf(rules)
    .filter((name) => isShown(rules[name]))
    .map((name) => ({ name, text: rules[name].text, main: rules[name].main ?? false }))
}

/** The state of an order, in words for the user. */
export const labelOf = (order: Trade, ids: string[]) => allocationLabel(factsOf(order), ids)

/**
 * Asks the shared rules alone and leaves out `when`, so its answer can differ from whether a
 * button is shown.
 */
export const isMoveOpen = (order: Trade, ids: string[], move: AllocationMove) =>
  Boolean(moveFor(factsOf(order), ids, move))
