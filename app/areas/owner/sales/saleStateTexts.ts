import type { SaleState } from '@contract/rules/wallet'

const ownSales: Record<SaleState, string> = {
  onItsWay: '即将到账',
  inWallet: '已到账',
  givenBack: '已取消',
  settled: '已线下收款',
  storedValue: '已预收储值',
}

/** Where a sale's money is. Staff have their part from the company, outside the app: none comes to their wallet. */
export function saleStateTexts({
  distributed = false,
  isStaff = false,
}): Record<SaleState, string> {
  const paid = '由公司结算'
  if (isStaff)
    return { ...ownSales, onItsWay: paid, inWallet: paid, settled: paid, storedValue: paid }
  return distributed ? { ...ownSales, settled: '已预收货款' } : ownSales
}
