/*
 * Asks the log service whether it wants this user's log, and uploads the file if the answer is
 * "1". Without a configured address nothing is requested. A failed request or read ends it
 * silently.
 */
import { ask } from '@/shell/feedback'
import { config } from '@/shell/config'
import { formatDate } from '@/shell/formatDate'
import { storage } from '@/platform/storage'
import { openFile, readFile } from './savedFiles'
import { store } from './store'

/** Sends the day's log to whoever looks after the app, if they have asked for this user's. */
export async function sendAskedLog() {
  if (!config.logUrl) return
  const { userId, token } = store.userInfo
  const tellService = (operation: string, init: RequestInit) =>
    fetch(`${config.logUrl}/api/log/${operation}?userId=${userId}`, { method: 'POST', ...init })
  const headers = { 'content-type': 'application/json;charset=UTF-8', token }
  try {
    const { data } = await (await tellService('doGetUserLogState', { headers })).json()
    if (data?.isUpload !== '1') return
    const path =
      storage.get<string>('filepaths') || `app-log/${formatDate(Date.now(), 'yyyy-MM-dd')}log.text`
    // Not awaited: the upload goes on whatever the user answers, and before they do.
    void ask(`打开今日日志?${path}`).then((open) => (open ? openFile(path) : undefined))
    const log = await readFile(path)
    // Neither a kept file nor log lines exist under this path.
    if (!log) return
    const body = new FormData()
    body.append('file', log, path.split('/').pop())
    await tellService('uploadLog', { body })
  } catch {
    // Nobody here waits for it.
  }
}
