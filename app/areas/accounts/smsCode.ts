import type { SentCode } from '@contract/families/loginApi'
import { codePurposes, type CodePurpose } from '@contract/rules/signIn'
import { codePauses } from '@/components/codePauses'
import { toast, whileBusy } from '@/shell/feedback'
import { request, succeeded, type Reply } from '@/server/request'

/** Asks for a code by any operation that sends one; true when it went out. */
export async function askForCode(phone: string, send: () => Promise<Reply<SentCode>>) {
  if (phone.length < 11) {
    toast('请输入手机号')
    return false
  }
  const reply = await whileBusy(send, '正在发送验证码')
  if (!succeeded(reply)) return false
  const { left, leftThisHour, pause } = reply.data
  if (pause) codePauses.set(phone, Date.now() + pause * 1000)
  const [when, more] = leftThisHour < left ? ['1小时内', leftThisHour] : ['今天', left]
  if (more < 3) toast(`验证码已发送，${when}${more ? `还可获取${more}次` : '不能再次获取'}`)
  return true
}

export const sendCode = (phone: string, purpose: CodePurpose) =>
  askForCode(phone, () =>
    request.post('/api/loginApi/sendCode', { phone, type: codePurposes[purpose] }),
  )
