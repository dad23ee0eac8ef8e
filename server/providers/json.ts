import { ask } from './service'

/** As `ask`, where a service answers by JSON alone. */
export async function askJson<T>(
  service: string,
  address: string,
  how?: RequestInit,
  seconds?: number,
): Promise<T> {
  const { status, body } = await ask(service, address, how, seconds)
  try {
    return JSON.parse(body.toString())
  } catch {
    throw new Error(`${service} answered ${status} without JSON`)
  }
}
