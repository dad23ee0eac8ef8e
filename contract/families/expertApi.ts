export const expertApi = {}
