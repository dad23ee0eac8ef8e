import { createHash, createHmac, timingSafeEqual } from 'node:crypto'
import { settings } from '../settings'
import { noteRefusal } from './health'
import { askJson } from './json'
import { settingsOf } from './service'

interface SentParcel {
  code: string
  number: string
  /** The receiver's or the sender's: some couriers tell nobody else. */
  phone: string
}

export interface Trace {
  /** 0 nothing known, 3 on its way, 5 trouble, 6 signed for, 7 refused, 8 being brought, 9 returned. */
  state: number
  /** The latest first. */
  entries: { time: string; context: string }[]
}

/** The whole way of a parcel until now, under the code that we named. */
export interface TraceNotice extends Trace {
  code: string
  number: string
  /** No more notices come, although nobody signed. */
  isGivenUp: boolean
}

/** `later`: nothing has come of it, but can; `never`: it can't. `trouble` is for the operator. */
export interface Followed {
  state: 'followed' | 'later' | 'never'
  trouble?: string
}

/** A service that follows parcels of all couriers. Each number is paid for, so nobody's tap may ask. */
export interface CourierService {
  /** A number that no courier gives isn't looked for. */
  isNumber(number: string): boolean
  /** A number takes four of these a month. */
  follow(parcel: SentParcel): Promise<Followed>
  /** Throws where the notice isn't the service's own word. */
  read(body: string): TraceNotice
  /** The answer after which a notice doesn't come again. */
  heard(): Response
  /** Nothing where nobody knows the parcel. A number takes one of these in half an hour. */
  find(parcel: SentParcel): Promise<Trace | undefined>
}

interface Way {
  state: string
  com: string
  nu: string
  data?: { time: string; ftime?: string; context: string }[]
}

/** The service signs texts behind each other. */
export const md5Of = (...texts: string[]) =>
  createHash('md5').update(texts.join('')).digest('hex').toUpperCase()

/** By the service's own states; its 3 is our 6. */
const states: Record<string, number> = {
  0: 3,
  1: 3,
  7: 3,
  8: 3,
  10: 3,
  11: 3,
  12: 3,
  13: 3,
  2: 5,
  3: 6,
  4: 9,
  5: 8,
  6: 9,
  14: 7,
}

/** Of longer states the first figure says what kind they are. */
export const stateOf = (theirs: string) => states[theirs.length > 2 ? theirs[0]! : theirs] ?? 3

const traceOf = ({ state, data = [] }: Way): Trace => ({
  state: data.length || state !== '0' ? stateOf(state) : 0,
  entries: data.map(({ time, ftime = time, context }) => ({ time: ftime, context })),
})

/** A setting can be mended and a server comes back; any other no is final. */
const followStates: Record<string, Followed['state']> = {
  200: 'followed',
  501: 'followed',
  500: 'later',
  600: 'later',
  601: 'later',
}
const needPhone = ['shunfeng', 'shunfengkuaiyun', 'zhongtong']

/** 快递100, where its settings are there. */
export function connectKuaidi100(): CourierService | undefined {
  const given = settingsOf('快递100 (Kuaidi100)', ['KUAIDI100_KEY', 'KUAIDI100_CUSTOMER'])
  if (!given) return undefined
  const { KUAIDI100_KEY: key, KUAIDI100_CUSTOMER: customer } = given
  const address = process.env.KUAIDI100_ADDRESS || 'https://poll.kuaidi100.com'
  const post = <T>(path: string, fields: Record<string, string>) =>
    askJson<T>('Kuaidi100', address + path, { method: 'POST', body: new URLSearchParams(fields) })

  /** Each parcel has its own, so that who saw one notice can't write another; and none must be kept. */
  const saltOf = (code: string, number: string) =>
    createHmac('sha256', key).update(`${code} ${number}`).digest('hex').slice(0, 32)

  return {
    isNumber: (number) => /^[\w-]{6,32}$/.test(number),

    async follow({ code, number, phone }) {
      const refused = (state: Followed['state'], trouble: string) => {
        noteRefusal('Kuaidi100', `${code} ${number}: ${trouble}`)
        return { state, trouble }
      }
      if (!phone && needPhone.includes(code))
        return refused('never', '没有收件人的手机号，该快递公司不提供物流信息')
      const parameters = {
        // The service calls no https addresses.
        callbackurl: `${settings.publicUrl.replace(/^https:/, 'http:')}/outside/couriers/notice`,
        salt: saltOf(code, number),
        resultv2: '1',
        ...(phone && { phone }),
      }
      const param = JSON.stringify({ company: code, number, key, parameters })
      const said = await post<{ returnCode: string; message: string }>('/poll', {
        schema: 'json',
        param,
      })
      const state = followStates[said.returnCode] ?? 'never'
      if (state === 'followed') return { state }
      return refused(state, `${said.returnCode} ${said.message}`)
    },

    read(body) {
      const fields = new URLSearchParams(body)
      const [param, sign] = [fields.get('param') ?? '', fields.get('sign') ?? '']
      const { status, comOld, lastResult } = JSON.parse(param) as {
        status: string
        comOld?: string
        lastResult: Way
      }
      // The service may have found another courier, but signed for the one that we named.
      const [code, number] = [comOld || lastResult.com, lastResult.nu]
      const right = Buffer.from(md5Of(param, saltOf(code, number)))
      const said = Buffer.from(sign.toUpperCase())
      if (said.length !== right.length || !timingSafeEqual(said, right))
        throw new Error('a notice that Kuaidi100 never signed')
      return { code, number, isGivenUp: status === 'abort', ...traceOf(lastResult) }
    },

    heard: () => Response.json({ result: true, returnCode: '200', message: '成功' }),

    async find({ code, number, phone }) {
      const param = JSON.stringify({ com: code, num: number, ...(phone && { phone }) })
      const sign = md5Of(param, key, customer)
      const said = await post<Way & { status?: string; returnCode?: string; message: string }>(
        '/poll/query.do',
        { customer, sign, param },
      )
      if (said.status === '200') return traceOf(said)
      if (said.returnCode === '500') return undefined
      const trouble = `${code} ${number}: ${said.returnCode} ${said.message}`
      noteRefusal('Kuaidi100', trouble)
      throw new Error(`Kuaidi100 refused: ${trouble}`)
    },
  }
}
