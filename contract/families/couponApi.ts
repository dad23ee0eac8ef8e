export const couponApi = {}
