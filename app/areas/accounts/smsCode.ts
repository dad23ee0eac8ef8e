import { codePurposes, type CodePurpose } from '@contract/rules/signIn'
import { toast, whileBusy } from '@/shell/feedback'
import { request, succeeded, type Reply } from '@/server/request'

/** Asks for a code by any operation that sends one; true when it went out. */
export async function askForCode(phone: string, send: () => Promise<Reply<unknown>>) {
  if (phone.length < 11) {
    toast('请输入手机号')
    return false
  }
  return succeeded(await whileBusy(send, '正在发送验证码'))
}

export const sendCode = (phone: string, purpose: CodePurpose) =>
  askForCode(phone, () =>
    request.post('/api/loginApi/sendCode', { phone, type: codePurposes[purpose] }),
  )
