import { ask, toast } from '@/shell/feedback'
import { sendAgreed } from '@/server/agreement'
import { request, succeeded } from '@/server/request'
import { endSession } from './session'

/** `keep`: storage keys that stay after the sign-out. */
export async function signOut(keep: string[] = []) {
  if (await ask('确定退出登录吗')) endSession({ keep })
}

const warning =
  '是否确认注销当前账户信息，一经提交不可修改，确认注销之后2个工作日之内，您的账户信息将会永久删除，同时也将不会再保留您的信息'

export async function removeAccount() {
  if (!(await ask(warning))) return
  const removed = await sendAgreed((agreed) =>
    request.post('/api/loginApi/logOut', { removeAccount: true, agreed }),
  )
  if (!removed || !succeeded(removed)) return
  // The session is over already: whatever could still be tapped here would be refused.
  endSession({ tellServer: false })
  toast('注销成功，2个工作日之内，您的信息将会被抹除', { duration: 2500 })
}
