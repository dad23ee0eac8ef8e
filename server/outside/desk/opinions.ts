/*
 * Lists the 200 latest opinions and complaints with their writer and, where there is one, the
 * person complained about. The page only reads: it has no actions and no count for the menu.
 */
import { desc, eq } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import { html } from 'hono/html'
import { timeText } from '../../clock'
import { account, opinion } from '../../db/schema'
import { table, type DeskPage } from './parts'

export const opinions: DeskPage = {
  path: 'opinions',
  title: '意见与投诉',
  async show(db) {
    // The account table is joined twice, for the writer and for the one complained about, and SQL
    // needs a second name to tell them apart. The second join is a loose one, since a plain
    // opinion concerns nobody and would otherwise vanish.
    const respondent = alias(account, 'respondent')
    const rows = await db
      .select({ opinion, name: account.name, phone: account.phone, about: respondent.name })
      .from(opinion)
      .innerJoin(account, eq(account.id, opinion.userId))
      .leftJoin(respondent, eq(respondent.id, opinion.respondentUserId))
      .orderBy(desc(opinion.createTime))
      .limit(200)
    return table(
      ['用户', '内容', '投诉对象', '时间'],
      rows.map(({ opinion: row, name, phone, about }) => [
        `${name} ${phone}`,
        html`<span class="long">${row.content}</span>
          ${row.image && html`<a href="${row.image}" target="_blank">图片</a>`}`,
        about ?? '',
        timeText(row.createTime),
      ]),
      '还没有意见或投诉',
    )
  },
}
