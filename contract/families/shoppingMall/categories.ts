/** Of /api/shoppingMall/…: the category tree and special offers of a shop. */
export const categories = {}
