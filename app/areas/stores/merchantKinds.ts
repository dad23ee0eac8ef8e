import type { MerchantCertification } from '@contract/families/userInfoApi'

/** 1 a sole trader, 2 a company. */
export type MerchantKind = 1 | 2
type Form = Omit<MerchantCertification, 'type' | 'accountType'>
type Papers = 'businessLicense' | 'cardFront' | 'cardBack' | 'accountOpeningCertificate'

interface Kind {
  kind: MerchantKind
  name: string
  note: string
  /** The server's code for it, and what its form needs. */
  type: MerchantCertification['type']
  needs: 'soleTrader' | 'enterprise'
  person: string
  cards: string
  account: string
  /** Of the account to which its money goes. */
  fields: readonly (readonly [name: Exclude<keyof Form, Papers>, label: string, hint: string])[]
}

/** Everything in which the two kinds of merchants differ. */
export const merchantKinds: readonly Kind[] = [
  {
    kind: 1,
    name: '个体工商户',
    note: '需提供个体户营业执照',
    type: '2',
    needs: 'soleTrader',
    person: '经营者身份信息（仅支持中国大陆二代身份证）',
    cards: '身份证照片',
    account: '提现账户信息',
    fields: [
      ['bankCarUserName', '持卡人', '持卡人姓名'],
      ['bankCarNumber', '银行卡号', '请输入银行卡号'],
      ['openBank', '开户行', '请输入开户行'],
    ],
  },
  {
    kind: 2,
    name: '企业',
    note: '需提供企业营业执照',
    type: '3',
    needs: 'enterprise',
    person: '法人身份信息（仅支持中国大陆二代身份证）',
    cards: '法人身份证照片',
    account: '提现账户信息（企业类型仅支持对公结算）',
    fields: [
      ['accountName', '开户名称', '请输入开户名称'],
      ['corporateAccount', '银行账号', '请输入银行账号'],
      ['openBank', '开户行', '请输入开户行'],
    ],
  },
]
export const merchantOf = (kind: MerchantKind) => merchantKinds[kind - 1]!

export const emptyMerchant = (): Form & Pick<MerchantCertification, 'accountType'> => ({
  businessLicense: '',
  cardFront: '',
  cardBack: '',
  accountOpeningCertificate: '',
  accountType: '1',
  bankCarUserName: '',
  bankCarNumber: '',
  openBank: '',
  accountName: '',
  corporateAccount: '',
  phone: '',
})
export type MerchantForm = ReturnType<typeof emptyMerchant>
