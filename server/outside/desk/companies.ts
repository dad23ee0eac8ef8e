import { and, desc, eq, sql, type SQL } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import { html } from 'hono/html'
import { account } from '../../db/schema'
import { closeCompany, openCompany } from '../../domain/company/heads'
import { readAccount } from '../../domain/accounts/accounts'
import { isStaffOf, isStoreOf } from '../../domain/people/belonging'
import { foundIn, longList } from './list'
import { action, phoneField, phoneIn, table, unbroken, type DeskPage } from './parts'

const member = alias(account, 'member')
const members = (which: SQL) => sql<number>`count(*) filter (where ${which})::int`

/** Sellers get a company here: staff, lower stores and levels of prices. */
export const companies: DeskPage = {
  path: 'companies',
  title: '公司',
  async show(db, query) {
    const list = await longList(query, {
      searched: '公司或其手机号',
      read: ({ search, limit, offset }) =>
        db
          .select({
            id: account.id,
            name: account.name,
            phone: account.phone,
            staff: members(isStaffOf(account.id, member)),
            stores: members(isStoreOf(account.id, member)),
          })
          .from(account)
          .leftJoin(member, eq(member.companyId, account.id))
          .where(
            and(
              eq(account.companyId, account.id),
              eq(account.sysLevel, '0'),
              foundIn([account.name, account.phone], search),
            ),
          )
          .groupBy(account.id)
          .orderBy(desc(account.createTime), desc(account.id))
          .limit(limit)
          .offset(offset),
      show: (rows) =>
        table(
          ['公司', '手机号', '员工', '下级店铺', ''],
          rows.map(({ id, name, phone, staff, stores }) => [
            name,
            unbroken(phone),
            staff,
            stores,
            staff + stores ? '' : action('companies', 'close', '取消公司', { id }),
          ]),
          '还没有公司',
        ),
    })
    return html`${action('companies', 'open', '开通', {}, { main: true, inside: phoneField })}${list}`
  },
  actions: {
    open: async (db, form) => `已开通公司：${await openCompany(db, phoneIn(form))}`,
    async close(db, { id = '' }) {
      await closeCompany(db, id)
      return `已取消公司：${(await readAccount(db, id)).name}`
    },
  },
}
