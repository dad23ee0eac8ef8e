export const shopProductApi = {}
