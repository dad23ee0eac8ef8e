interface Place {
  /** The shop in which the purchase is made. */
  shop: string
  /** Whose goods it lists: staff list their company's. */
  seller: string
  /** Shops that are known to belong to experts. */
  experts: string[]
}

/** Names the seller, and the staff or the expert through whose shop somebody buys. */
export function purchaseAttribution({ shop, seller, experts }: Place, owner: string) {
  const byStaff = seller !== shop
  return {
    sellerId: byStaff ? seller : owner,
    staffId: byStaff ? shop : '',
    expertId: experts.includes(shop) ? shop : '',
  }
}
