/** Of /api/shoppingMall/…: partner shops, experts, companies. */
export const partners = {}
