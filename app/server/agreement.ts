import { replyCodes } from '@contract/reply'
import { ask, whileBusy } from '@/shell/feedback'
import type { Reply } from './request'

/**
 * Sends what the server may have to ask about first, and again with each question that got a yes: the sums in
 * it may have changed meanwhile. Undefined after a no.
 */
export async function sendAgreed<A>(send: (agreed: string) => Promise<Reply<A>>, words?: string) {
  let reply = await whileBusy(() => send(''), words)
  while (reply.code === replyCodes.asks) {
    const question = reply.msg
    if (!(await ask(question))) return undefined
    reply = await whileBusy(() => send(question), words)
  }
  return reply
}
