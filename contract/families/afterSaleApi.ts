export const afterSaleApi = {}
