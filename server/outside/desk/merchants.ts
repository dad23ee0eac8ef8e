/*
 * Shows the papers of merchants who want online payment, searchable and in pages, and lets the
 * operator decide on them. `longList` turns the query into a search and a range, `read` fetches
 * those rows, and `show` makes table cells of them. Decisions go through the shared `decisions`
 * helper to `decideOnMerchant`.
 */
import { inArray } from 'drizzle-orm'
import { html } from 'hono/html'
import { waitingApplications } from '@contract/rules/application'
import { accountOwners, merchantKinds } from '@contract/rules/merchant'
import { timeText } from '../../clock'
import { account, merchant } from '../../db/schema'
import { decideOnMerchant, merchantsHandedIn } from '../../domain/stores/merchants'
import { decisionButtons, decisions, paperStands, picture } from './decisions'
import { foundIn, longList } from './list'
import { table, unbroken, type DeskPage } from './parts'

/** Merchants who want to be paid online. */
export const merchants: DeskPage = {
  path: 'merchants',
  title: '商户认证',
  // Counts the same states for which a row gets decision buttons below, so the menu's number
  // stands for papers that can be decided on.
  waiting: (db) => db.$count(merchant, inArray(merchant.state, waitingApplications)),
  show: (db, query) =>
    longList(query, {
      searched: '商户或手机号',
      // `search` is split off and becomes an SQL condition; what remains in `page` is the limit
      // and offset.
      read: ({ search, ...page }) =>
        merchantsHandedIn(db, foundIn([account.name, merchant.phone], search), page),
      show(shown) {
        // The merchant's type picks the fields for owner and number, while the account type only
        // affects the label. A sole trader with a company account is thus labelled 对公账户, yet shown
        // with the bank card fields.
        const rows = shown.map(({ merchant: papers, name, pictures }) => {
          const { businessLicense, cardFront, cardBack, accountOpeningCertificate } = pictures
          const isTrader = papers.type === merchantKinds.soleTrader
          const isPersonal = isTrader && papers.accountType === accountOwners.person
          const [owner, number] = isTrader
            ? [papers.bankCarUserName, papers.bankCarNumber]
            : [papers.accountName, papers.corporateAccount]
          return [
            html`${name}<br />${isTrader ? '个体工商户' : '企业'}<br />${unbroken(papers.phone)}`,
            picture(businessLicense, '营业执照'),
            html`${picture(cardFront, '身份证人像面')}${picture(cardBack, '身份证国徽面')}`,
            html`${isPersonal ? '个人账户' : '对公账户'}<br />${owner}<br />
              ${number}<br />${papers.openBank}${picture(accountOpeningCertificate, '开户证明')}`,
            timeText(papers.time),
            unbroken(paperStands[papers.state]),
            waitingApplications.includes(papers.state)
              ? decisionButtons('merchants', papers.userId, { tells: true })
              : '',
          ]
        })
        // `table` pairs heads and cells by position, so a column added here needs its cell at the
        // same place in each row.
        const heads = ['商户', '营业执照', '身份证', '提现账户', '提交时间', '状态', '']
        return table(heads, rows, '还没有提交过商户认证')
      },
    }),
  actions: decisions(decideOnMerchant),
}
