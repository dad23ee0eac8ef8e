interface Place {
  /** The shop in which the purchase is made. */
  shop: string
  /** Whose goods it lists: staff list their company's. */
  seller: string
  /** Shops that are known to belong to experts. */
  experts: string[]
}

/** Who sells, and whose staff shop or expert's shop is credited with it. */
export function purchaseAttribution({ shop, seller, experts }: Place, owner: string) {
  const byStaff = seller !== shop
  return {
    sellerId: byStaff ? seller : owner,
    staffId: byStaff ? shop : '',
    expertId: experts.includes(shop) ? shop : '',
  }
}
