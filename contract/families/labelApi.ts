export const labelApi = {}
