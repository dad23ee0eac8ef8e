/** Of /api/shoppingMall/…: coupons, raffles, red packets. */
export const marketing = {}
