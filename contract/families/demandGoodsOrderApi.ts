export const demandGoodsOrderApi = {}
