import { desc } from 'drizzle-orm'
import { html } from 'hono/html'
import { timeText } from '../../clock'
import { smsCode } from '../../db/schema'
import { table, type DeskPage } from './parts'

const ways = { sent: '已发送到手机', doubtful: '短信服务没有应答，可能没有送达' }

/** Stands for the phones that receive the text messages. What went to a real one is its owner's alone. */
export const codes: DeskPage = {
  path: 'codes',
  title: '短信验证码',
  async show(db) {
    const rows = await db.select().from(smsCode).orderBy(desc(smsCode.sentTime)).limit(100)
    return table(
      ['手机号', '验证码', '发送时间', '状态'],
      rows.map((row) => [
        row.phone,
        row.isTexted
          ? ways[row.isDoubtful ? 'doubtful' : 'sent']
          : html`<b class="amount">${row.code}</b>`,
        timeText(row.sentTime),
        row.usedTime ? '已使用' : '未使用',
      ]),
      '还没有发送过验证码',
    )
  },
}
