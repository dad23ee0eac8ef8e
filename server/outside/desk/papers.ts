import { eq } from 'drizzle-orm'
import { html } from 'hono/html'
import type { PaperState } from '@contract/rules/application'
import { timeText } from '../../clock'
import type { Db } from '../../db/connection'
import { shop } from '../../db/schema'
import { accountOf } from '../../domain/accounts/accounts'
import { decideOnPapers, handedIn } from '../../domain/storefront/papers'
import { shownPapers } from '../../media/papers'
import { action, table, type DeskPage } from './parts'

const states: Record<PaperState, string> = {
  none: '未提交',
  asked: '待审核',
  granted: '已通过',
  refused: '已拒绝',
}

const decision = (state: 'granted' | 'refused', said: string) =>
  async function (db: Db, { id = '' }) {
    await decideOnPapers(db, id, state)
    const { name, phone } = await accountOf(db, id)
    return `${said}：${name} ${phone}`
  }

/** The documents of shops. Their pictures are shown for an hour, to who has opened this page. */
export const papers: DeskPage = {
  path: 'papers',
  title: '资质证照',
  waiting: (db) => db.$count(shop, eq(shop.certificatesState, 'asked')),
  async show(db) {
    const rows = await Promise.all(
      (await handedIn(db)).map(async ({ papers: own, name, state }) => {
        const { realName, businessLicense, cardFront, cardBack, bankCard } = own
        const pictures = await shownPapers(db, { businessLicense, cardFront, cardBack, bankCard })
        const picture = (address: string, label: string) =>
          address &&
          html`<a href="${address}" target="_blank"><img src="${address}" alt="${label}" /></a>`
        return [
          html`${name}<br />${realName}`,
          picture(pictures.businessLicense, '营业执照'),
          html`${picture(pictures.cardFront, '身份证正面')}${picture(pictures.cardBack, '身份证反面')}`,
          html`${picture(pictures.bankCard, '银行卡')}${own.bankPhone}`,
          own.usualPhone,
          timeText(own.time),
          states[state],
          state === 'asked'
            ? html`${action('papers', 'grant', '通过', { id: own.userId }, { main: true })}
              ${action('papers', 'refuse', '拒绝', { id: own.userId })}`
            : '',
        ]
      }),
    )
    const heads = ['店铺', '营业执照', '身份证', '银行卡', '常用手机号', '提交时间', '状态', '']
    return table(heads, rows, '还没有提交过资质证照')
  },
  actions: {
    grant: decision('granted', '已通过'),
    refuse: decision('refused', '已拒绝'),
  },
}
