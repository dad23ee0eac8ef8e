export const dravikApi = {}
