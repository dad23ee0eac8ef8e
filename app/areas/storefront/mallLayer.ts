/** What stands over a mall home; "" for nothing. */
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
