import { eq } from 'drizzle-orm'
import { html } from 'hono/html'
import { timeText } from '../../clock'
import { merchant } from '../../db/schema'
import { decideOnMerchant, merchantsHandedIn } from '../../domain/stores/merchants'
import { decisionButtons, decisions, paperStands, picture } from './decisions'
import { table, whole, type DeskPage } from './parts'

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
        html`${name}<br />${own.type === '2' ? '个体工商户' : '企业'}<br />${whole(own.phone)}`,
        picture(businessLicense, '营业执照'),
        html`${picture(cardFront, '身份证人像面')}${picture(cardBack, '身份证国徽面')}`,
        html`${own.accountType === '1' && own.type === '2' ? '个人账户' : '对公账户'}<br />${owner}<br />
          ${number}<br />${own.openBank}${picture(accountOpeningCertificate, '开户证明')}`,
        timeText(own.time),
        whole(paperStands[own.state]),
        own.state === 'asked' ? decisionButtons('merchants', own.userId) : '',
      ]
    })
    const heads = ['商户', '营业执照', '身份证', '提现账户', '提交时间', '状态', '']
    return table(heads, rows, '还没有提交过商户认证')
  },
  actions: decisions(decideOnMerchant),
}
