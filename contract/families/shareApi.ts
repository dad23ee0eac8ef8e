export const shareApi = {}
