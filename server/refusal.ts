import { replyCodes, type RefusalData } from '@contract/reply'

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

/** The record that a lookup found, or a refusal. */
export function found<T>(record: T | undefined | null, message = '内容不存在或已被删除'): T {
  return record ?? refuse(message)
}
