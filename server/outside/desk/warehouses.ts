/*
 * Lists the warehouses of companies, adds new ones and takes stock counts as typed text. Above the
 * table stands the form for a new warehouse, which names its company by phone; each row has a form
 * of its own that sends its warehouse's id with the counted goods. isCompany decides both which
 * accounts are suggested and which ones add accepts.
 */
import { asc, eq } from 'drizzle-orm'
import { html } from 'hono/html'
import { account, warehouse } from '../../db/schema'
import { accountByPhone } from '../../domain/accounts/accounts'
import { addWarehouse, countWarehouse } from '../../domain/billing/warehouses'
import { personOf } from '../../context'
import { found, refuse } from '../../refusal'
import { action, phoneIn, table, type DeskPage } from './parts'

const isCompany = (row: typeof account.$inferSelect) => personOf(row).kind === 'head'

/** The places where companies keep their goods. */
export const warehouses: DeskPage = {
  path: 'warehouses',
  title: '仓库',
  async show(db) {
    const rows = await db
      .select({ warehouse, name: account.name })
      .from(warehouse)
      .innerJoin(account, eq(account.id, warehouse.companyId))
      .orderBy(asc(account.name), asc(warehouse.id))
      .limit(500)
    // These rows merely feed the suggestions. The query narrows them by sysLevel and isCompany has
    // the last word; a company beyond the first 500 can still be typed, because add looks the
    // phone up by itself.
    const companies = await db
      .select()
      .from(account)
      .where(eq(account.sysLevel, '0'))
      .orderBy(asc(account.name))
      .limit(500)
    // While a phone is typed, it says whose that is.
    const place = html`<input
        name="phone"
        list="companies"
        placeholder="公司手机号"
        aria-label="公司手机号"
        required
      />
      <datalist id="companies">
        ${companies
          .filter(isCompany)
          .map(({ phone, name }) => html`<option value="${phone}">${name}</option>`)}
      </datalist>
      <input name="name" placeholder="仓库名称" aria-label="仓库名称" required />`
    // The same field serves all rows, as it holds nothing of a warehouse; the id travels beside it
    // in the form.
    const goods = html`<textarea
      name="goods"
      rows="2"
      placeholder="货号（没有货号的填名称） 颜色 尺码 数量，每行一条"
      aria-label="库存"
      required
    ></textarea>`
    return html`${action('warehouses', 'add', '新增仓库', {}, { main: true, inside: place })}
    ${table(
      ['公司', '仓库', '库存'],
      rows.map(({ warehouse: { id, name }, name: company }) => [
        company,
        name,
        action('warehouses', 'count', '盘点', { id }, { inside: goods }),
      ]),
      '还没有仓库',
    )}`
  },
  actions: {
    async add(db, { name = '', ...form }) {
      // The phone is typed freely, so it may belong to nobody or to an account that is no company.
      // Both cases are refused before addWarehouse runs.
      const company = found(await accountByPhone(db, phoneIn(form)), '账号不存在')
      if (!isCompany(company)) refuse(`${company.name}不是公司账号，没有仓库`)
      await addWarehouse(db, company.id, name)
      return `已新增：${company.name} ${name}`
    },
    // The text is passed on as typed, with its line breaks; splitting it into goods is left to
    // countWarehouse.
    count: async (db, { id = '', goods = '' }) => `已盘点：${await countWarehouse(db, id, goods)}`,
  },
}
