/**
 * The frames that the server and an open app send each other, with the codes that travel as `jsonType`.
 * Kinds that aren't here travel as words.
 */
export const frameTypes = {
  message: 1,
  /** A read mark. */
  read: 2,
  /** Somebody's stay in a group has ended. */
  sentOut: 5,
  visitors: 6,
  applicants: 7,
} as const
