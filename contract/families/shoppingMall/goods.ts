/** Of /api/shoppingMall/…: mall products as shops show them: lists, details, row actions. */
export const goods = {}
