/*
 * Holds the wording and the account fields that set the two kinds of merchants apart, and makes
 * the blank form. One form type carries the account fields of both kinds, so the `fields` list of
 * a kind decides which of them belong to it; `openBank` stands in both lists.
 */
import type { MerchantCertification } from '@contract/families/userInfoApi'
import { accountOwners, type MerchantKind } from '@contract/rules/merchant'

type Form = Omit<MerchantCertification, 'type' | 'accountType'>
/**
 * The type of `fields` bars these names: an entry there is an input with a label and a hint, not a
 * paper.
 */
type Papers = 'businessLicense' | 'cardFront' | 'cardBack' | 'accountOpeningCertificate'

interface Kind {
  name: string
  note: string
  person: string
  cards: string
  account: string
  /** The fields of the account to which its money goes. */
  fields: readonly (readonly [name: Exclude<keyof Form, Papers>, label: string, hint: string])[]
}

/** Everything in which the two kinds of merchants differ. */
export const merchants: Record<MerchantKind, Kind> = {
  soleTrader: {
    name: '个体工商户',
    note: '需提供个体户营业执照',
    person: '经营者身份信息（仅支持中国大陆二代身份证）',
    cards: '身份证照片',
    account: '提现账户信息',
    fields: [
      ['bankCarUserName', '持卡人', '持卡人姓名'],
      ['bankCarNumber', '银行卡号', '请输入银行卡号'],
      ['openBank', '开户行', '请输入开户行'],
    ],
  },
  enterprise: {
    name: '企业',
    note: '需提供企业营业执照',
    person: '法人身份信息（仅支持中国大陆二代身份证）',
    cards: '法人身份证照片',
    account: '提现账户信息（企业类型仅支持对公结算）',
    fields: [
      ['accountName', '开户名称', '请输入开户名称'],
      ['corporateAccount', '银行账号', '请输入银行账号'],
      ['openBank', '开户行', '请输入开户行'],
    ],
  },
}

export type MerchantForm = Form & Pick<MerchantCertification, 'accountType'>
/**
 * Makes a new object on each call, so that what is entered in one form doesn't turn up in the
 * next.
 */
export const emptyMerchant = (): MerchantForm => ({
  businessLicense: '',
  cardFront: '',
  cardBack: '',
  accountOpeningCertificate: '',
  accountType: accountOwners.person,
  bankCarUserName: '',
  bankCarNumber: '',
  openBank: '',
  accountName: '',
  corporateAccount: '',
  phone: '',
})
