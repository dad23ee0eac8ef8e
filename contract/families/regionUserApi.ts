export const regionUserApi = {}
