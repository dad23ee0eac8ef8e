export const batchProductApi = {}
