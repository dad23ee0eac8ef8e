export const orderApi = {}
