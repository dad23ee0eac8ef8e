/*
 * Lets the operator ask for the app log of a person by phone number, and lists the 50 latest
 * requests with what came back. The `ask` action hands the number to `askForLog` and names its
 * result in the answer. Each row then moves from waiting to received as its `receivedTime` and
 * `log` are filled.
 */
import { desc, eq } from 'drizzle-orm'
import { html } from 'hono/html'
import { timeText } from '../../clock'
import { account, askedLog } from '../../db/schema'
import { askForLog } from '../../domain/accounts/logs'
import { action, phoneField, phoneIn, table, type DeskPage } from './parts'

/**
 * Three cases: a log is folded away under a summary, a received time without a log means nothing
 * was written that day, and with neither the cell stays empty.
 */
function logText({ log, receivedTime }: typeof askedLog.$inferSelect) {
  if (!log) return receivedTime ? '当天没有记录' : ''
  return html`<details>
    <summary>查看</summary>
    <pre class="long">${log}</pre>
  </details>`
}

/** Asks people's apps what they have written down, to find out what went wrong there. */
export const logs: DeskPage = {
  path: 'logs',
  title: '应用日志',
  async show(db) {
    const rows = await db
      .select({ asked: askedLog, name: account.name, phone: account.phone })
      .from(askedLog)
      .innerJoin(account, eq(account.id, askedLog.userId))
      .orderBy(desc(askedLog.askedTime))
      .limit(50)
    return html`${action('logs', 'ask', '索取日志', {}, { main: true, inside: phoneField })}
    ${table(
      ['用户', '索取时间', '收到时间', '日志'],
      rows.map(({ asked, name, phone }) => [
        `${name} ${phone}`,
        timeText(asked.askedTime),
        asked.receivedTime ? timeText(asked.receivedTime) : '等待用户打开相册的个人中心',
        logText(asked),
      ]),
      '还没有索取过日志',
    )}`
  },
  actions: {
    ask: async (db, form) => `已索取${await askForLog(db, phoneIn(form))}的日志`,
  },
}
