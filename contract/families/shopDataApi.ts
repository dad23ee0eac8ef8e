export const shopDataApi = {}
