import { reactive } from 'vue'
import type { AllocationComment, AllocationReply } from '@contract/families/demandGoodsOrderApi'
import type { Allocation } from '../reads'
import { goodsWords, isPublisher, ownIds } from './words'
import { useContactCard } from '@/areas/people/contactCard'
import { request, succeeded } from '@/server/request'
import { whileBusy } from '@/shell/feedback'
import { useSubmitOnce } from '@/shell/submitOnce'

interface Person {
  userId: string
  name: string
  head: string
}

/**
 * The comments on posts of a square, and the choice of a taker: shown by `AllocationThread` below each
 * post and, once for the screen, by `AllocationTalk`. `assigned` runs when a post has found its taker.
 */
export function useAllocationTalk(assigned: () => unknown) {
  const contact = useContactCard()
  const talk = reactive({
    contact,
    /** The posts whose comments are open. */
    threads: {} as Record<string, AllocationComment[] | undefined>,
    /** Counts the comments that were sent; the typed text is cleared then, and not before. */
    said: 0,
    /** The post that is answered, or a comment below it. */
    writing: undefined as { order: Allocation; comment?: AllocationReply } | undefined,
    giving: undefined as { order: Pick<Allocation, 'id' | 'type'>; to: Person } | undefined,

    async open({ id: orderId }: Allocation) {
      const path = '/api/demandGoodsOrderApi/doGetOrderCommentById'
      const reply = await request.get(path, { orderId })
      if (succeeded(reply) && reply.data.list.length) talk.threads[orderId] = reply.data.list
    },
    async toggle(order: Allocation) {
      if (talk.threads[order.id]) talk.threads[order.id] = undefined
      else await talk.open(order)
    },
    respond(order: Allocation) {
      talk.writing = { order }
    },
    /** Nobody answers their own words below their own post. */
    answer(order: Allocation, comment: AllocationReply) {
      if (isPublisher(order) && ownIds().includes(comment.userId)) return
      talk.writing = { order, comment }
    },
    /** An empty line sends the usual words. */
    send: useSubmitOnce(async (typed: string) => {
      const { order, comment } = talk.writing!
      const content = typed.trim() || goodsWords[order.type].answer
      const reply = await whileBusy(() =>
        comment
          ? request.post('/api/demandGoodsOrderApi/addCommentsInfo', {
              demandGoodsOrderId: order.id,
              commentsInfoId: comment.id,
              content,
            })
          : request.post('/api/demandGoodsOrderApi/launchComments', { orderId: order.id, content }),
      )
      if (!succeeded(reply)) return
      talk.writing = undefined
      talk.said++
      if (!comment) order.commentNum++
      await talk.open(order)
    }),
    give(order: Pick<Allocation, 'id' | 'type'>, to: Person) {
      talk.giving = { order, to }
    },
    confirm: useSubmitOnce(async () => {
      const { order, to } = talk.giving!
      const wish = { orderId: order.id, receiverId: to.userId }
      const reply = await whileBusy(() =>
        request.post('/api/demandGoodsOrderApi/assignOrder', wish),
      )
      if (!succeeded(reply)) return
      talk.giving = undefined
      await contact.open(to.userId)
      await assigned()
    }),
  })
  return talk
}
export type Talk = ReturnType<typeof useAllocationTalk>
