import { me, oneOf, paper, text } from '../../fields'
import { answers, get, post } from '../../operation'

/** The papers of a shop that wants to be paid online. Fields of the other kind of merchant are "". */
export interface MerchantCertification {
  /** "2" a sole trader, "3" a company. */
  type: '2' | '3'
  businessLicense: string
  cardFront: string
  cardBack: string
  /** "1" a person's account, "2" a company's. */
  accountType: '1' | '2'
  bankCarUserName: string
  bankCarNumber: string
  accountName: string
  corporateAccount: string
  openBank: string
  accountOpeningCertificate: string
  phone: string
}

export const merchants = {
  openOnlineCollection: post({
    userId: me,
    type: oneOf('2', '3'),
    businessLicense: paper(),
    cardFront: paper(),
    cardBack: paper(),
    accountType: oneOf('1', '2'),
    bankCarUserName: text(50),
    bankCarNumber: text(30),
    accountName: text(100),
    corporateAccount: text(40),
    openBank: text(100),
    accountOpeningCertificate: paper(),
    phone: text(11),
    /** Sent to that phone. */
    code: text(6),
  }),
  /** The form that was refused last, with the reason; `form` is null where no refusal stands. */
  doGetRefusedCollection: get(
    { userId: me },
    answers<{ reason: string; form: MerchantCertification | null }>(),
  ),
  doGetOnlineCollectionDetail: get({ userId: me }, answers<{ data: MerchantCertification }>()),
}
