/** Of /api/shoppingMall/…: the owner centre: figures, account, security. */
export const owner = {}
