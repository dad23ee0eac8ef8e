import { now, timeText } from './clock'

/**
 * Tells what went wrong, never with what was asked: the values of a failed query are people's
 * phones, codes and amounts.
 */
export function logError(what: string, error: unknown) {
  console.error(`${timeText(now())} ${what}: ${outage(error) || described(error)}`)
}

const lostCodes = /^(25006|ECONNREFUSED|ECONNRESET|EPIPE|ETIMEDOUT|ENOTFOUND|EAI_AGAIN|57P0\d)$/
const lostWords = /^(connection terminated|timeout exceeded when trying to connect)|not queryable$/i

/**
 * Why the database, or whoever else was asked, isn't there; "" for any other trouble. While it is away
 * every request fails, and no line of ours is to blame.
 */
function outage(error: unknown): string {
  if (!(error instanceof Error)) return ''
  const { message, cause, code = '' } = error as NodeJS.ErrnoException
  return lostCodes.test(code) || lostWords.test(message) ? message || code : outage(cause)
}

/** The disk is full, so the database only reads. */
export function isFull(error: unknown): boolean {
  const { code, cause } = (error ?? {}) as NodeJS.ErrnoException
  return code === '25006' || (cause !== undefined && isFull(cause))
}

function described(error: unknown): string {
  if (!(error instanceof Error)) return String(error)
  const [said] = error.message.split('\nparams: ')
  const places = (error.stack ?? '').split('\n').filter((line) => /^\s+at /.test(line))
  const cause = error.cause ? [`because: ${described(error.cause)}`] : []
  return [said, ...places.slice(0, 8), ...cause].join('\n')
}
