import type { AnswerOf, ApiPath, GetPath, PostJsonPath, PostPath, SentTo } from '@contract/api'
import { replyCodes, type ApiResponse, type RefusalData } from '@contract/reply'
import { storage } from '@/platform/storage'
import { ask, dialogs, saidInPlace, takeBack, tell, toast } from '@/shell/feedback'
import { signIn, signInFirst } from '@/session/signInFirst'
import { screenWhere } from '@/shell/rest'
import { openScreen, screenPaths, topScreen } from '@/shell/stack'
import { nobody, remember, signedIn, store } from '@/session/store'
import { hearTime } from '@/shell/clock'
import { config } from '@/shell/config'
import { writeLog } from '@/platform/log'
import { isToldByEditor } from './overtaken'
import { shortMd5 } from './signature'
import { sightsHere } from './sights'
import { nameWish } from './wishes'
import { timeLimit } from '@/shell/timeLimit'

interface NotDone {
  success: false
  /** The server's code of a refusal; empty when nobody knows what became of the request. */
  code: string
  msg: string
  data?: undefined
}
export type Reply<A> = (ApiResponse<A> & { success?: true }) | NotDone

export interface RequestOptions {
  /** A lost connection isn't told: nobody tapped, or the screen has its own words for it. */
  quiet?: boolean
  /** Tells a lost connection in the screen's own words. */
  lost?: string
  /** Milliseconds until the server counts as unreachable. */
  patience?: number
}

/** After a reply that didn't succeed the user has been told already. */
export const succeeded = <A>(reply: Reply<A>): reply is ApiResponse<A> & { success?: true } =>
  reply.code === replyCodes.done && reply.success !== false

type Verb = 'get' | 'post' | 'postJson'
type Rest<P extends ApiPath> =
  object extends SentTo<P>
    ? [fields?: SentTo<P>, options?: RequestOptions]
    : [fields: SentTo<P>, options?: RequestOptions]

/** Fields as a query string: absent ones left out, lists joined by commas. */
export function queryOf(fields: object = {}) {
  const query = new URLSearchParams()
  for (const [name, value] of Object.entries(fields))
    if (value != null)
      query.set(
        name,
        typeof value === 'object' && !Array.isArray(value) ? JSON.stringify(value) : String(value),
      )
  return query.toString()
}

let signatureOf = ''

/** The headers by which the server knows the caller; uploads and downloads send them too. */
export function requestHeaders(): Record<string, string> {
  const publicKey = String(Date.now())
  const headers: Record<string, string> = {
    publicKey,
    sign: shortMd5(config.signPrefix + publicKey),
    payUserSource: '1',
  }
  if (!signedIn()) return headers
  headers.token = store.userInfo.token
  if (signatureOf !== headers.token) {
    // For the reads that the next start begins before there is any code to sign them.
    storage.set('signature', { publicKey, sign: headers.sign })
    signatureOf = headers.token
  }
  return headers
}

let inFlight = 0
const notHeard: NotDone = { success: false, code: '', msg: '' }
/** An address ends up in the log of every server on the way: only questions go there. */
const bodyTypes = {
  get: '',
  post: 'application/x-www-form-urlencoded',
  postJson: 'application/json',
}

async function send(verb: Verb, path: string, fields?: object, options: RequestOptions = {}) {
  const asks = verb === 'get'
  const wish = asks || !signedIn() ? undefined : nameWish(path, fields)
  const named = wish ? { ...fields, requestId: wish.id } : fields
  const sent = verb === 'postJson' ? JSON.stringify(named ?? {}) : queryOf(named)
  const headers = requestHeaders()
  const sights = sightsHere()
  const seen = asks ? '' : sights.header()
  if (seen) headers.Seen = seen
  const asker = signedIn() ? store.userInfo.userId : ''
  /** Whoever asked has signed out by now: nothing of theirs may show to the next one. */
  const left = () => asker && asker !== store.userInfo.userId
  let status = 0
  inFlight++
  try {
    const early = asks && (await takeEarly(path, fields))
    const asked = Date.now()
    const response =
      early ||
      (await fetch(`${config.baseUrl}${path}${asks && sent ? `?${sent}` : ''}`, {
        method: asks ? 'GET' : 'POST',
        headers: asks ? headers : { ...headers, 'Content-Type': bodyTypes[verb] },
        body: asks ? undefined : sent,
        signal: timeLimit(options.patience ?? 25_000),
      }))
    if (!early) hearTime(response.headers.get('Date'), asked)
    status = response.status
    const reply = (await response.json()) as ApiResponse
    if (left()) return notHeard
    sights.hear(response.headers.get('Seen'))
    // Without a sign-in the server refuses before it looks at the wish.
    if (response.ok && !endings[reply.code]) wish?.answered()
    if (response.ok && lastLost.path === path) {
      takeBack(lastLost.text)
      // Whatever is lost next is told at once.
      lastTold = -Infinity
      lastLost = { path: '', text: '' }
    }
    if (response.ok) return heard(reply, headers.token)
    if (wish) sights.lose(wish.id)
    return failed(path, status, reply, options)
  } catch (error) {
    if (wish) sights.lose(wish.id)
    return left() ? notHeard : failed(path, status, { msg: String(error) }, options)
  } finally {
    inFlight--
  }
}

let lastTold = -Infinity
/** Which operation the last lost connection was told of; once it gets through, that is over. */
let lastLost = { path: '', text: '' }

function failed(
  path: string,
  status: number,
  reply: Partial<ApiResponse>,
  { quiet, lost = '网络连接失败，请稍后重试' }: RequestOptions,
): NotDone {
  const { code = '', msg = '' } = reply ?? {}
  writeLog(`请求错误${JSON.stringify({ path, status, code, msg })}`)
  // Several requests fail together when the connection goes; they are told once.
  if (!quiet && performance.now() - lastTold > 2000) {
    lastTold = performance.now()
    // The next try may have led on to another screen by now, and that one says how it went.
    lastLost = { path, text: code && msg ? msg : lost }
    toast(lastLost.text, { here: true })
  }
  // A server that failed may have done it all the same.
  return { success: false, code: status < 500 ? code : '', msg }
}

const endings: Record<string, () => unknown> = {
  [replyCodes.signedOut]: signInExpired,
  [replyCodes.signedInElsewhere]: signedInElsewhere,
}

function heard(reply: ApiResponse, token: string | undefined): Reply<any> {
  if (reply.code === replyCodes.done) return reply
  const notDone: NotDone = { success: false, code: String(reply.code ?? ''), msg: reply.msg ?? '' }
  const end = endings[notDone.code]
  // Whoever asked puts the question.
  if (notDone.code === replyCodes.asks) return notDone
  if (!end) void refused(notDone, reply.data as RefusalData | null)
  // Replies to an earlier sign-in come late and mean nothing to the present one.
  else if (token === (signedIn() ? store.userInfo.token : undefined)) void end()
  return notDone
}

function signInExpired() {
  if (!signedIn() && topScreen()?.path === signIn) return
  const userId = signedIn() ? store.userInfo.userId : ''
  remember({ userInfo: nobody() })
  signInFirst(userId)
}

let telling = false

async function signedInElsewhere() {
  // Answers that come after the sign-in has ended have nothing to add.
  if (telling || screenPaths()[0] === signIn) return
  telling = true
  const { userId, token } = store.userInfo
  await tell('当前账号已在另一台设备登录')
  telling = false
  // Somebody may have signed in meanwhile, in another tab.
  if (store.userInfo.token === token) signInFirst(userId)
}

/** A refusal may name the screen that mends its cause. */
async function refused(notDone: NotDone, data: RefusalData | null) {
  const text = notDone.msg || '操作没有成功，请稍后再试'
  const since = performance.now() - 500
  const mending = data && (await screenWhere((row) => row.refusal && row.refusal.of in data))
  if (!mending) {
    // The caller may show the refusal in its own place, once it has heard of it.
    await new Promise((done) => setTimeout(done))
    if (isToldByEditor(notDone)) return
    // A screen that reads several things is refused them all for one reason.
    const told = saidInPlace(text, since) || dialogs.some((one) => one.text === text)
    return told ? undefined : tell(text)
  }
  const { of, button } = mending.row.refusal!
  if (button && !(await ask(text, { ok: button }))) return
  if (!button) await tell(text)
  openScreen(mending.path, { id: data[of] } as never)
}

interface EarlyReply {
  path: string
  fields: object
  response: Promise<Response | undefined>
}

const comparable = (fields: object = {}) =>
  queryOf(
    Object.fromEntries(
      Object.entries(fields)
        .filter(([, value]) => value !== '')
        .sort(),
    ),
  )

/**
 * The page itself starts the first reads before this code is there (see `index.html`). The first
 * `get` with the same path and fields takes the reply over; nobody else has to know.
 */
function takeEarly(path: string, fields?: object): Promise<Response | undefined> | undefined {
  const early = (globalThis as { earlyReplies?: EarlyReply[] }).earlyReplies ?? []
  const index = early.findIndex(
    (reply) => reply.path === path && comparable(reply.fields) === comparable(fields),
  )
  return index < 0 ? undefined : early.splice(index, 1)[0]!.response
}

/** Resolves when the first requests have been answered, or soon after in any case. */
export async function whenQuiet(patience = 5000) {
  const until = Date.now() + patience
  do await new Promise((done) => setTimeout(done, 400))
  while (inFlight && Date.now() < until)
}

/** Requests always complete: done, refused or unreachable. The user is told here, once. */
export const request = {
  get: <P extends GetPath>(path: P, ...[fields, options]: Rest<P>) =>
    send('get', path, fields, options) as Promise<Reply<AnswerOf<P>>>,
  post: <P extends PostPath>(path: P, ...[fields, options]: Rest<P>) =>
    send('post', path, fields, options) as Promise<Reply<AnswerOf<P>>>,
  postJson: <P extends PostJsonPath>(path: P, ...[fields, options]: Rest<P>) =>
    send('postJson', path, fields, options) as Promise<Reply<AnswerOf<P>>>,
}
