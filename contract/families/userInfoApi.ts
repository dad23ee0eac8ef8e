export const userInfoApi = {}
