export const shopCarApi = {}
