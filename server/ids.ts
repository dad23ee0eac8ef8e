import { randomInt } from 'node:crypto'
import { day } from './clock'

const start = Date.UTC(2025, 0, 1)
const processPart = BigInt(randomInt(4096))
let lastMoment = 0
let count = 0

/**
 * A new id: decimal text, rising with time, unique across several server processes. All records
 * draw from this one sequence, so that an id names one thing whatever list it came from.
 */
export function newId(): string {
  const moment = Date.now() - start
  if (moment > lastMoment) {
    lastMoment = moment
    count = 0
  } else if (++count > 1023) {
    lastMoment++
    count = 0
  }
  return String((BigInt(lastMoment) << 22n) | (processPart << 10n) | BigInt(count))
}

/** Below every id that was made within these days, for a search that need not look further back. */
export const idBefore = (days: number) =>
  String(BigInt(Math.max(0, Date.now() - start - (days + 1) * day)) << 22n)
