/**
 * Compares by JSON text, so key order counts: `{a: 1, b: 2}` differs from `{b: 2, a: 1}`, while a
 * field that is undefined equals a missing one.
 */
export const same = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)
