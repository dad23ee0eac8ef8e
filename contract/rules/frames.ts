/**
 * What the server and an open app tell each other without being asked, by the codes that travel as
 * `jsonType`. The kinds that aren't here travel as words.
 */
export const frameTypes = {
  message: 1,
  /** How far somebody has read. */
  read: 2,
  /** Somebody's stay in a group has ended. */
  sentOut: 5,
  visitors: 6,
  applicants: 7,
} as const
