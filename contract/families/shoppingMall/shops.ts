/** Of /api/shoppingMall/…: the shop in view: its header, its visits, its settings seen by visitors. */
export const shops = {}
