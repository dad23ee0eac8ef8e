/** Of /api/shoppingMall/…: writing mall products: add, edit, templates. */
export const editor = {}
