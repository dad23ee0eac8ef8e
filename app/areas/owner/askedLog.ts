import { ask } from '@/shell/feedback'
import { chinaDay } from '@/platform/chinaDay'
import { storage } from '@/platform/storage'
import { request, succeeded } from '@/server/request'
import { openFile, readFile } from '@/session/savedFiles'
import { readIsLogWanted } from './reads'

/** The server takes so many characters at once; the latest, where the faults are, stand at the end. */
const most = 500_000

/** Sends the day's log to the service's staff, if they have asked for this user's. */
export async function sendAskedLog() {
  const wanted = await readIsLogWanted()
  if (!succeeded(wanted) || !wanted.data) return
  const today = `app-log/${chinaDay()}log.text`
  const path = storage.get<string>('filepaths') || today
  void ask(`打开今日日志?${path}`).then((open) => (open ? openFile(path) : undefined))
  const log = await (await readFile(path).catch(() => undefined))?.text()
  await request.postJson('/api/log/uploadLog', { log: log?.slice(-most) ?? '' }, { quiet: true })
}
