import { createHash } from 'node:crypto'
import { ago, day, minute, now } from '@server/clock'
import { playService } from './playedService'

const md5 = (text: string) => createHash('md5').update(text).digest('hex').toUpperCase()
const [key, customer] = ['testkey', 'testcustomer']
const needPhone = ['shunfeng', 'shunfengkuaiyun', 'zhongtong']

interface Followed {
  company: string
  number: string
  parameters: { callbackurl: string; salt: string; phone?: string }
  /** Nobody had fetched it; the number can be followed anew after a while. */
  givenUp?: Date
}
export interface Step {
  time: string
  context: string
}

/** How a notice may differ from an honest one about a parcel on its way. */
interface Manner {
  status?: 'polling' | 'shutdown' | 'abort'
  /** Another courier that they found for the number. */
  found?: string
  forged?: boolean
}

/** Plays 快递100: refuses what it refuses, and signs its notices with the salt that it was given. */
export async function playKuaidi100() {
  const followed: Followed[] = []
  const follows: { number: string; time: Date }[] = []
  const asked = new Map<string, Date>()
  const questions: string[] = []
  const ways = new Map<string, { state: string; data: Step[] }>()
  let origin = ''
  const no = (returnCode: string, message: string) => ({ result: false, returnCode, message })
  const isNumber = (number: string) => /^[\w-]{6,32}$/.test(number)

  function follow(param: Followed & { key: string }) {
    const { company, number, parameters } = param
    if (param.key !== key) return no('600', '您不是合法的订阅者')
    if (!/^[a-z]+$/.test(company)) return no('701', '拒绝订阅的快递公司')
    if (!isNumber(number) || !/^http:\/\/[^:/]+\//.test(parameters.callbackurl))
      return no('700', '订阅数据存在错误')
    if (needPhone.includes(company) && !parameters.phone) return no('408', '验证码错误')
    follows.push({ number, time: now() })
    const lately = follows.filter((one) => one.number === number && one.time > ago(30 * day))
    if (lately.length > 4) return no('700', '同一单号订阅次数过多')
    const before = followed.findIndex((one) => one.number === number)
    const { givenUp } = followed[before] ?? {}
    if (before >= 0 && !(givenUp && givenUp < ago(30 * minute))) return no('501', '重复订阅')
    if (before >= 0) followed.splice(before, 1)
    followed.push(param)
    return { result: true, returnCode: '200', message: '提交成功' }
  }

  function find(form: URLSearchParams) {
    const text = form.get('param') ?? ''
    const { com, num, phone } = JSON.parse(text)
    const isOurs = form.get('customer') === customer
    if (!isOurs || form.get('sign') !== md5(text + key + customer)) return no('503', '验证签名失败')
    if (needPhone.includes(com) && !phone) return no('408', '验证码错误')
    const before = asked.get(num)
    questions.push(num)
    asked.set(num, now())
    if (before && before > ago(30 * minute)) return no('501', '该单号已被锁定')
    const way = ways.get(num)
    if (!way) return no('500', '查询无结果，请隔段时间再查')
    return { message: 'ok', status: '200', ischeck: '0', com, nu: num, ...way }
  }

  const { faults, ...service } = await playService(({ method, path, headers, body }) => {
    const form = new URLSearchParams(body)
    const isForm = headers.get('content-type')?.startsWith('application/x-www-form-urlencoded')
    if (method !== 'POST' || !isForm) throw new Error(`${method} ${path} without a form`)
    const isFollow = path === '/poll' && form.get('schema') === 'json'
    if (!isFollow && path !== '/poll/query.do') throw new Error(`${method} ${path}`)
    const said = isFollow ? follow(JSON.parse(form.get('param') ?? '')) : find(form)
    const isFault = !/^(200|500|501)$/.test('returnCode' in said ? said.returnCode : '200')
    if (isFault) faults.push(`${path}: ${JSON.stringify(said)}`)
    return Response.json(said)
  })

  return {
    ...service,
    faults,
    followed,
    follows,
    /** The numbers that were asked for. */
    questions,
    ways,
    settings: {
      KUAIDI100_KEY: key,
      KUAIDI100_CUSTOMER: customer,
      KUAIDI100_ADDRESS: service.address,
    },
    reach: (address: string) => (origin = address),
    async tell(number: string, state: string, data: Step[], manner: Manner = {}) {
      const parcel = followed.find((one) => one.number === number)!
      const { company, parameters } = parcel
      const { status = 'polling', found, forged } = manner
      if (parcel.givenUp) return false
      if (status === 'abort') parcel.givenUp = now()
      const lastResult = {
        message: 'ok',
        status: '200',
        ischeck: state === '3' ? '1' : '0',
        state,
        com: found ?? company,
        nu: number,
        data: data.map((step) => ({
          ...step,
          ftime: step.time,
        })),
      }
      const change = found
        ? {
            autoCheck: '1',
            comOld: company,
            comNew: found,
          }
        : {
            autoCheck: '0',
            comOld: '',
            comNew: '',
          }
      const param = JSON.stringify({
        status,
        message: '',
        ...change,
        lastResult,
      })
      const sign = md5(param + (forged ? 'guessed' : parameters.salt))
      const address = origin + new URL(parameters.callbackurl).pathname
      const body = new URLSearchParams({
        param,
        sign,
      })
      const reply = await fetch(address, {
        method: 'POST',
        body,
      })
      const said = (await reply.json().catch(() => ({}))) as {
        result?: boolean
      }
      return said.result === true
    },
  }
}
