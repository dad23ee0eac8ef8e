export const friendsApi = {}
