/*
 * Derives each handler's type from its operation, so that a family and its handlers are checked
 * against each other before they are paired in one object.
 */
import type { Received } from '@contract/fields'
import type { Family, Operation } from '@contract/operation'
import type { Context } from './context'

/**
 * An answer typed unknown stays unknown and one of null becomes void. The brackets keep a union of
 * a type with null whole; without them it would be split and its null part turned into void.
 */
type Handler<O> =
  O extends Operation<any, infer F, infer A>
    ? (
        fields: Received<F>,
        context: Context,
      ) => Promise<unknown extends A ? unknown : [A] extends [null] ? void : A>
    : never

export interface AnsweredFamily<F extends Family = Family> {
  family: F
  handlers: Record<string, (fields: any, context: Context) => Promise<unknown>>
}

export type HandlersOf<F extends Family> = { [O in keyof F]: Handler<F[O]> }

/** Binds a family's operations to their handlers; the compiler names the ones that are missing. */
export function answer<F extends Family>(family: F, handlers: HandlersOf<F>): AnsweredFamily<F> {
  return { family, handlers: handlers as AnsweredFamily['handlers'] }
}
