/** Regular goods, and those of the special-offer zone, with the codes of the wire. */
export const priceTypes = { regular: '1', offer: '2' } as const
export type PriceType = keyof typeof priceTypes
export type PriceCode = (typeof priceTypes)[PriceType]
export const readPriceType = (code: string): PriceType =>
  code === priceTypes.offer ? 'offer' : 'regular'
