export const companyApi = {}
