/** Of /api/shoppingMall/…: the mall cart. */
export const cart = {}
