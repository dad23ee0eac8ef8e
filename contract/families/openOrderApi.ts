export const openOrderApi = {}
