/*
 * Lets the operator open a company in the goods-control system and add or remove its
 * administrators. `show` reads companies, user counts and administrators with three queries and
 * matches them in memory by company id, one table row per company. Its buttons post to the three
 * actions, which check typed names and numbers where there are any and pass the change on to the
 * domain functions. The sentence an action returns is what the operator reads afterwards.
 */
import { asc, count, desc, eq } from 'drizzle-orm'
import { html } from 'hono/html'
import { isMobile } from '@contract/rules/mobile'
import { timeText } from '../../clock'
import { regionCompany, regionUser } from '../../db/schema'
import {
  addAdministrator,
  openMapCompany,
  rankUnits,
  removeAdministrator,
} from '../../domain/goodsMap/companies'
import { refuse } from '../../refusal'
import { action, phoneIn, table, unbroken, type DeskPage, type Form } from './parts'

const field = (name: string, label: string, type = 'text') =>
  html`<input
    name="${name}"
    inputmode="${type}"
    placeholder="${label}"
    aria-label="${label}"
    maxlength="50"
    required
  />`
const administrator = html`${field('name', '管理员姓名')}${field('phone', '管理员手机号', 'tel')}`

/**
 * The name is checked before the number, so when both are wrong only the name's refusal is told. A
 * missing name counts as an empty one, and spaces alone are refused too.
 */
function administratorIn({ name = '', ...form }: Form) {
  const phone = phoneIn(form)
  if (!name.trim()) refuse('请填写管理员姓名')
  if (!isMobile(phone)) refuse('请填写正确的手机号')
  return { name: name.trim(), phone }
}

/** Brands get their goods-control map here, with whoever lets all others in. */
export const goodsMaps: DeskPage = {
  path: 'maps',
  title: '控货系统',
  async show(db) {
    const companies = await db
      .select()
      .from(regionCompany)
      .orderBy(desc(regionCompany.createTime))
      .limit(200)
    // Groups with no users yield no row, hence the fallback to 0 in `numOf`. A company with three
    // stores and no person shows 3 and 0.
    const counts = await db
      .select({ companyId: regionUser.companyId, kind: regionUser.kind, num: count() })
      .from(regionUser)
      .groupBy(regionUser.companyId, regionUser.kind)
    const administrators = await db
      .select()
      .from(regionUser)
      .where(eq(regionUser.kind, 'administrator'))
      .orderBy(asc(regionUser.createTime))
    const units = html`<select name="unit" aria-label="级别单位">
      ${rankUnits.map((unit) => html`<option>${unit}</option>`)}
    </select>`
    const inside = html`${field('company', '公司名称')}${administrator}${units}`
    // The button for removal appears only beside two or more administrators; a sole one is shown
    // with name and number alone.
    return html`${action('maps', 'open', '开通公司', {}, { main: true, inside })}
    ${table(
      ['公司', '开通时间', '门店', '查询人员', '管理员', ''],
      companies.map((company) => {
        const numOf = (kind: string) =>
          counts.find((one) => one.companyId === company.id && one.kind === kind)?.num ?? 0
        const own = administrators.filter(({ companyId }) => companyId === company.id)
        return [
          company.name,
          unbroken(timeText(company.createTime).slice(0, 10)),
          unbroken(numOf('store')),
          numOf('person'),
          html`${own.map(
            ({ id, name, phone }) =>
              html`<div>
                ${name} ${unbroken(phone)}
                ${own.length > 1 ? action('maps', 'removeAdministrator', '移除', { id }) : ''}
              </div>`,
          )}`,
          action(
            'maps',
            'addAdministrator',
            '添加管理员',
            { id: company.id },
            { inside: administrator },
          ),
        ]
      }),
      '还没有公司开通控货系统',
    )}`
  },
  actions: {
    async open(db, form) {
      const company = form.company?.trim() ?? ''
      if (!company) refuse('请填写公司名称')
      // Only a listed unit gets through; an unknown or absent one becomes undefined, so text made
      // up by a browser never reaches `openMapCompany`.
      const unit = rankUnits.find((one) => one === form.unit)
      const first = administratorIn(form)
      await openMapCompany(db, { company, unit, ...first })
      return `已为${company}开通，管理员${first.name} ${first.phone}`
    },
    async addAdministrator(db, { id = '', ...form }) {
      const added = administratorIn(form)
      // The bare name means the imported function: a method's own name isn't in scope in its body,
      // so this doesn't call itself.
      await addAdministrator(db, id, added)
      return `已添加管理员${added.name} ${added.phone}`
    },
    async removeAdministrator(db, { id = '' }) {
      return `已移除管理员${await removeAdministrator(db, id)}`
    },
  },
}
