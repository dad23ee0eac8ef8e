import type { SharedEditing } from '@contract/fields'
import { replyCodes, type RefusalData } from '@contract/reply'
import { newId } from './ids'

/** Ends a request with a message for the user; its transaction is undone. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly code: string = replyCodes.refused,
    readonly data: RefusalData | null = null,
  ) {
    super(message)
  }
}

/**
 * A refusal that keeps what was written before it: the count of a failed try, which a hundred
 * requests at once must not get around. So the try is checked before anything else is written.
 */
export class CountedRefusal extends Refusal {}

export function refuse(message: string, data?: RefusalData): never {
  throw new Refusal(message, replyCodes.refused, data)
}

/** A form that stands open knows then that it must read its record anew. */
export function refuseAsOvertaken(message = '其他人刚刚修改了，请重新打开后再修改'): never {
  throw new Refusal(message, replyCodes.overtaken)
}

/** Asks whether that is meant; nothing is done before it was confirmed. */
export function askFirst(question: string): never {
  throw new Refusal(question, replyCodes.asks)
}

/**
 * Several people may have one record open. Whoever saves second, on top of a version that they haven't
 * seen, is refused; the same editing that arrives again after a lost answer isn't. Answers the version
 * that is saved now.
 */
export function refuseOvertaken(saved: string | null, sent: Partial<SharedEditing>) {
  const { version, draftId = newId() } = sent
  if (version !== undefined && ![version, draftId].includes(saved ?? '')) refuseAsOvertaken()
  return draftId
}

/** The record that a lookup found, or a refusal. */
export function found<T>(record: T | undefined | null, message = '内容不存在或已被删除'): T {
  return record ?? refuse(message)
}
