export const teamApi = {}
