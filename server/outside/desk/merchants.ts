import { eq } from 'drizzle-orm'
import { html } from 'hono/html'
import type { ApplicationState } from '@contract/rules/application'
import { timeText } from '../../clock'
import type { Db } from '../../db/connection'
import { merchant } from '../../db/schema'
import { accountOf } from '../../domain/accounts/accounts'
import { decideOnMerchant, merchantsHandedIn } from '../../domain/stores/merchants'
import { action, table, type DeskPage } from './parts'

const states: Record<ApplicationState, string> = {
  asked: '待审核',
  granted: '已开通',
  refused: '已拒绝',
}

const decision = (state: 'granted' | 'refused', said: string) =>
  async function (db: Db, { id = '' }) {
    await decideOnMerchant(db, id, state)
    const { name, phone } = await accountOf(db, id)
    return `${said}：${name} ${phone}`
  }

const picture = (address: string, label: string) =>
  address && html`<a href="${address}" target="_blank"><img src="${address}" alt="${label}" /></a>`

/** Who wants to be paid online. */
export const merchants: DeskPage = {
  path: 'merchants',
  title: '商户认证',
  waiting: (db) => db.$count(merchant, eq(merchant.state, 'asked')),
  async show(db) {
    const rows = (await merchantsHandedIn(db)).map(({ merchant: own, name, pictures }) => {
      const { businessLicense, cardFront, cardBack, accountOpeningCertificate } = pictures
      const [owner, number] =
        own.type === '2'
          ? [own.bankCarUserName, own.bankCarNumber]
          : [own.accountName, own.corporateAccount]
      return [
        html`${name}<br />${own.type === '2' ? '个体工商户' : '企业'}<br />${own.phone}`,
        picture(businessLicense, '营业执照'),
        html`${picture(cardFront, '身份证人像面')}${picture(cardBack, '身份证国徽面')}`,
        html`${owner}<br />${number}<br />${own.openBank}${picture(accountOpeningCertificate, '开户证明')}`,
        timeText(own.time),
        states[own.state],
        own.state === 'asked'
          ? html`${action('merchants', 'grant', '通过', { id: own.userId }, { main: true })}
            ${action('merchants', 'refuse', '拒绝', { id: own.userId })}`
          : '',
      ]
    })
    const heads = ['商户', '营业执照', '身份证', '提现账户', '提交时间', '状态', '']
    return table(heads, rows, '还没有提交过商户认证')
  },
  actions: {
    grant: decision('granted', '已开通在线收款'),
    refuse: decision('refused', '已拒绝'),
  },
}
