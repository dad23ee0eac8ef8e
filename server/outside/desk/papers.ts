/*
 * Shows the documents that shops have handed in, searchable and in pages, with buttons to decide
 * on those still waiting. `read` fetches a page of rows and adds to each its viewable pictures,
 * which `show` then sets beside the written details. Decisions go through the shared `decisions`
 * helper to `decideOnPapers`.
 */
import { inArray } from 'drizzle-orm'
import { html } from 'hono/html'
import { waitingApplications } from '@contract/rules/application'
import { timeText } from '../../clock'
import { account, certificate, shop } from '../../db/schema'
import { decideOnPapers, handedIn } from '../../domain/storefront/papers'
import { shownPapers } from '../../media/papers'
import { decisionButtons, decisions, paperStands, picture } from './decisions'
import { foundIn, longList } from './list'
import { table, unbroken, type DeskPage } from './parts'

/** The documents of shops. Their pictures are shown for an hour, to who has opened this page. */
export const papers: DeskPage = {
  path: 'papers',
  title: '资质证照',
  // Goes by the same states as the decision buttons, so papers already decided on don't count.
  waiting: (db) => db.$count(shop, inArray(shop.certificatesState, waitingApplications)),
  show: (db, query) =>
    longList(query, {
      searched: '店铺、姓名或手机号',
      async read({ search, ...page }) {
        // Each part of a search must occur in one of these columns, though not all in the same
        // one: a name and some digits of a phone number can be combined.
        const found = foundIn([account.name, certificate.realName, certificate.usualPhone], search)
        const rows = await handedIn(db, found, page)
        // Rows are prepared side by side but keep their order. If the pictures of one fail, the
        // whole page fails.
        return Promise.all(
          rows.map(async (row) => {
            const { businessLicense, cardFront, cardBack, bankCard } = row.papers
            // Just the four picture fields are handed on; `row.papers` also holds names and phone
            // numbers, which aren't pictures.
            const papersOf = { businessLicense, cardFront, cardBack, bankCard }
            return { ...row, pictures: await shownPapers(db, papersOf) }
          }),
        )
      },
      show(shown) {
        const heads = ['店铺', '营业执照', '身份证', '银行卡', '常用手机号', '提交时间', '状态', '']
        const rows = shown.map(({ papers: own, name, state, pictures }) => [
          html`${name}<br />${own.realName}`,
          picture(pictures.businessLicense, '营业执照'),
          html`${picture(pictures.cardFront, '身份证正面')}${picture(pictures.cardBack, '身份证反面')}`,
          html`${picture(pictures.bankCard, '银行卡')}${unbroken(own.bankPhone)}`,
          unbroken(own.usualPhone),
          timeText(own.time),
          unbroken(paperStands[state]),
          waitingApplications.some((waiting) => waiting === state)
            ? decisionButtons('papers', own.userId)
            : '',
        ])
        return table(heads, rows, '还没有提交过资质证照')
      },
    }),
  actions: decisions(decideOnPapers),
}
