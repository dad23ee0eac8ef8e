import { replyCodes } from '@contract/reply'

/** Ends a request with a message for the user; its transaction is undone. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly code: string = replyCodes.refused,
  ) {
    super(message)
  }
}

export function refuse(message: string): never {
  throw new Refusal(message)
}

/** The record that a lookup found, or a refusal. */
export function found<T>(record: T | undefined | null, message = '内容不存在或已被删除'): T {
  return record ?? refuse(message)
}
