/** The layer over a mall home; "" for none. */
export type MallLayer =
  | ''
  | 'size'
  | 'groupApplication'
  | 'certificate'
  | 'blindBox'
  | 'wechat'
  | 'priceApplication'
  | 'levelPrices'
  | 'visitorNotice'
  | 'guide'
  | 'guideFour'
