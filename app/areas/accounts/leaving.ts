import { replyCodes } from '@contract/reply'
import { ask, toast, whileBusy } from '@/shell/feedback'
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
  const remove = (agreed: string) =>
    whileBusy(() => request.post('/api/loginApi/logOut', { removeAccount: true, agreed }))
  let removed = await remove('')
  // Money that others keep for them, or that they keep for others, may have changed meanwhile.
  while (removed.code === replyCodes.asks) {
    if (!(await ask(removed.msg))) return
    removed = await remove(removed.msg)
  }
  if (!succeeded(removed)) return
  // The session is over already: whatever could still be tapped here would be refused.
  endSession({ tellServer: false })
  toast('注销成功，2个工作日之内，您的信息将会被抹除', { duration: 2500 })
}
