import { createHash } from 'node:crypto'
import type { AnswerOf, ApiPath, GetPath, PostJsonPath, PostPath, SentTo } from '@contract/api'
import type { ApiResponse } from '@contract/reply'
import type { MadePerson, PersonWish } from '@server/testing'

/** A request with the same `requestId` is answered as the first one was. */
type Fields<P extends ApiPath> = SentTo<P> & { requestId?: string }
type Asked<P extends ApiPath> = object extends SentTo<P> ? [fields?: Fields<P>] : [Fields<P>]

/** Somebody with an account of a test's own, who asks the server as the app does. */
export interface Person extends MadePerson {
  get<P extends GetPath>(path: P, ...asked: Asked<P>): Promise<ApiResponse<AnswerOf<P>>>
  post<P extends PostPath>(path: P, ...asked: Asked<P>): Promise<ApiResponse<AnswerOf<P>>>
  postJson<P extends PostJsonPath>(path: P, ...asked: Asked<P>): Promise<ApiResponse<AnswerOf<P>>>
}

/** The headers of every request of the app. */
export function signedHeaders(token = ''): Record<string, string> {
  const publicKey = String(Date.now())
  const sign = createHash('md5').update(`vlvr${publicKey}`).digest('hex')
  return { token, publicKey, sign, payUserSource: '1' }
}

const formOf = (fields: object) => {
  const form = new URLSearchParams()
  for (const [name, value] of Object.entries(fields))
    if (value !== undefined && value !== null) form.set(name, String(value))
  return form
}

export async function ask(
  origin: string,
  method: 'GET' | 'POST',
  path: string,
  fields: object,
  { token = '', json = false } = {},
): Promise<ApiResponse<any>> {
  const headers = {
    ...signedHeaders(token),
    ...(json ? { 'Content-Type': 'application/json' } : {}),
  }
  const body = json ? JSON.stringify(fields) : formOf(fields)
  const reply =
    method === 'GET'
      ? await fetch(`${origin}${path}?${formOf(fields)}`, { headers })
      : await fetch(origin + path, { method, headers, body })
  return (await reply.json()) as ApiResponse<any>
}

export const peopleAt =
  (origin: string) =>
  async <N extends string>(wishes: Record<N, PersonWish>): Promise<Record<N, Person>> => {
    const reply = await fetch(`${origin}/test/people`, {
      method: 'POST',
      body: JSON.stringify(wishes),
    })
    if (!reply.ok) throw new Error(`people: ${reply.status} ${await reply.text()}`)
    const made = (await reply.json()) as Record<N, MadePerson>
    const entries = Object.entries<MadePerson>(made).map(([name, person]) => {
      const token = person.user.token
      const get = (path: string, fields = {}) => ask(origin, 'GET', path, fields, { token })
      const post = (path: string, fields = {}) => ask(origin, 'POST', path, fields, { token })
      const postJson = (path: string, fields = {}) =>
        ask(origin, 'POST', path, fields, { token, json: true })
      return [name, { ...person, get, post, postJson }]
    })
    return Object.fromEntries(entries)
  }

/** Moves the time of a server that this test has for itself. */
export const moveClockAt = (origin: string) => (milliseconds: number) =>
  fetch(`${origin}/test/clock`, { method: 'POST', body: JSON.stringify({ milliseconds }) })

/** The last code that was sent to a phone. */
export const codeAt = (origin: string) => async (phone: string) => {
  const reply = await fetch(`${origin}/test/code`, {
    method: 'POST',
    body: JSON.stringify({ phone }),
  })
  return ((await reply.json()) as { code: string }).code
}
