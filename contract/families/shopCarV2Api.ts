export const shopCarV2Api = {}
