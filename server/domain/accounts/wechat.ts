import { randomBytes } from 'node:crypto'
import { and, eq, gt, lt } from 'drizzle-orm'
import { ago, minute, now } from '../../clock'
import type { Db } from '../../db/connection'
import { wechatGrant } from '../../db/schema'
import { refuse } from '../../refusal'

const lifetime = 10 * minute

interface WechatIdentity {
  openId: string
  unionId: string
}

/** WeChat's word for who somebody is, against a code that counts once. */
export async function grantWechat(db: Db, identity: WechatIdentity) {
  const code = randomBytes(18).toString('base64url')
  await db.delete(wechatGrant).where(lt(wechatGrant.createTime, ago(lifetime)))
  await db.insert(wechatGrant).values({ code, ...identity, createTime: now() })
  return code
}

const granted = (code: string, { openId, unionId }: WechatIdentity) =>
  and(
    eq(wechatGrant.code, code),
    eq(wechatGrant.openId, openId),
    eq(wechatGrant.unionId, unionId),
    gt(wechatGrant.createTime, ago(lifetime)),
  )

/** The ids that a phone sends count only with the code that WeChat gave for them. */
export async function confirmWechat(db: Db, code: string, identity: WechatIdentity) {
  const [row] = await db.select().from(wechatGrant).where(granted(code, identity))
  if (!row) refuse('微信授权已失效，请重新登录')
}

export async function useWechatGrant(db: Db, code: string, identity: WechatIdentity) {
  const used = await db.delete(wechatGrant).where(granted(code, identity)).returning()
  if (!used.length) refuse('微信授权已失效，请重新登录')
}
