import { priceTypes } from './priceTypes'

/** The lists of a seller's own products, with the codes of the wire, as all here. */
export const ownLists = { published: '1', sold: '2', stock: '3', off: '4' } as const
export type OwnList = keyof typeof ownLists

/** Special offers on the shelf, or off it. */
export const offerLists = { on: '1', off: '2' } as const
export type OfferList = keyof typeof offerLists

/** The list of stock holds one kind of goods, or both. */
export const stockShelves = { ...offerLists, both: '12' } as const
export const stockPrices = { ...priceTypes, both: '12' } as const
export interface StockKinds {
  shelf: keyof typeof stockShelves
  price: keyof typeof stockPrices
}

/** A product that a partner takes into the own shop may be there already. */
export const takings = { added: '1', known: '2' } as const
