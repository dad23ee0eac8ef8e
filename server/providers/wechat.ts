import { WrongSetting } from '../environment'
import { noteRefusal } from './health'
import { askJson } from './json'

/** WeChat said no. */
export class WechatRefusal extends Error {
  constructor(
    readonly code: number,
    message: string,
  ) {
    super(message)
  }
}

/** Nobody's fault: codes that were used or too old, tokens taken back, people who don't follow us. */
const expected = [40001, 40014, 42001, 40029, 40163, 43004]

/** WeChat has an address for servers and one for people; tests play both. */
export const wechatHost = (name: 'api' | 'open') =>
  process.env.WECHAT_ADDRESS || `https://${name}.weixin.qq.com`

/** The address holds secrets, so nothing speaks of more than its path. */
export async function askWechat<T>(
  path: string,
  query: Record<string, string>,
  body?: object,
  seconds?: number,
): Promise<T> {
  const address = `${wechatHost('api')}${path}?${new URLSearchParams(query)}`
  const how = body && { method: 'POST', body: JSON.stringify(body) }
  const said = await askJson<T & { errcode?: number; errmsg?: string }>(
    'WeChat',
    address,
    how,
    seconds,
  )
  if (!said.errcode) return said
  const refusal = `${path}: ${said.errcode} ${said.errmsg}`
  const words = expected.includes(said.errcode) ? refusal : noteRefusal('WeChat', refusal)
  throw new WechatRefusal(said.errcode, `WeChat refused ${words}`)
}

/** The file that WeChat looks for at our address, to see whose it is: "MP_verify_x.txt:content". */
export function wechatProof() {
  const given = process.env.WECHAT_PROOF
  if (!given) return undefined
  const [, name, content] = /^(MP_verify_\w+\.txt):(\w+)$/.exec(given.trim()) ?? []
  if (name && content) return { name, content }
  throw new WrongSetting(
    'WECHAT_PROOF 应为校验文件的文件名和内容，例如 MP_verify_x.txt:x。',
    'WECHAT_PROOF must be the name and the content of the file that WeChat gave: MP_verify_x.txt:x.',
  )
}
