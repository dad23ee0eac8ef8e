export const chatApi = {}
