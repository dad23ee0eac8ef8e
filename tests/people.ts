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
    const entries = Object.entries<MadePerson>(made).map(([name, one]) => [
      name,
      speaking(origin, one),
    ])
    return Object.fromEntries(entries)
  }

/** Somebody who asks by the sign-in that they have now. */
function speaking(origin: string, person: MadePerson): Person {
  const { token } = person.user
  return {
    ...person,
    get: (path: string, fields: object = {}) => ask(origin, 'GET', path, fields, { token }),
    post: (path: string, fields: object = {}) => ask(origin, 'POST', path, fields, { token }),
    postJson: (path: string, fields: object = {}) =>
      ask(origin, 'POST', path, fields, { token, json: true }),
  }
}

/** The same person after another sign-in by phone and password. */
export const signInAt = (origin: string) => async (person: Person) => {
  const { phone, password } = person
  const proof = { phone, password, loginType: '1' }
  const reply = await ask(origin, 'POST', '/api/loginApi/appLogin', proof)
  if (reply.code !== '0000000') throw new Error(`${phone} signs in: ${reply.msg}`)
  return speaking(origin, { ...person, user: reply.data })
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
