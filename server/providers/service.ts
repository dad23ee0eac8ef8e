import { WrongSetting } from '../environment'
import { settings } from '../settings'
import { noteAnswer, noteSilence } from './health'

/**
 * The settings of a connection, or nothing where it isn't wanted: none of its own are there. Those
 * that are `shared` with other connections are needed too, but don't ask for this one.
 */
export function settingsOf<Own extends string, Shared extends string = never>(
  service: string,
  own: readonly Own[],
  shared: readonly Shared[] = [],
): Record<Own | Shared, string> | undefined {
  const { env } = process
  const names = [...own, ...shared]
  if (!own.some((name) => env[name])) return undefined
  const missing = names.filter((name) => !env[name]).join(', ')
  if (missing)
    throw new WrongSetting(
      `${service}的设置不完整，缺少 ${missing}。`,
      `The settings for ${service} are incomplete. Add ${missing}, or take out ${own.join(', ')}.`,
    )
  if (!settings.publicUrl.startsWith('https://'))
    throw new WrongSetting(
      `使用${service}需要将 PUBLIC_URL 设为外网可访问的 https 地址。`,
      `${service} needs PUBLIC_URL: the https address under which this server is reached from outside.`,
    )
  return Object.fromEntries(names.map((name) => [name, env[name]])) as Record<Own | Shared, string>
}

/** Nothing of the question has reached the service. */
export class Unreached extends Error {}
const neverThere =
  /^(ECONNREFUSED|ENOTFOUND|EAI_AGAIN|EHOSTUNREACH|ENETUNREACH|ETIMEDOUT|UND_ERR_CONNECT_TIMEOUT)$/

/**
 * Asks a service and reads its whole answer within a time. What goes wrong is told without the address
 * and the fields, because they can hold secrets.
 */
export async function ask(service: string, address: string, how: RequestInit = {}, seconds = 10) {
  const read = async () => {
    const reply = await fetch(address, { ...how, signal: AbortSignal.timeout(seconds * 1000) })
    const body = Buffer.from(await reply.arrayBuffer())
    if (reply.status >= 500) noteSilence(service)
    else noteAnswer(service)
    return { status: reply.status, headers: reply.headers, body }
  }
  return read().catch((error: Error & { cause?: { code?: string } }) => {
    noteSilence(service)
    const code = error.cause?.code ?? error.name
    const Trouble = neverThere.test(code) ? Unreached : Error
    throw new Trouble(`${service} gave no answer: ${code}`)
  })
}
