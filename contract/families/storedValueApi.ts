export const storedValueApi = {}
