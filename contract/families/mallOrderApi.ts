export const mallOrderApi = {}
