/** Of /api/shoppingMall/…: balance, withdrawals, goods payment. */
export const wallet = {}
