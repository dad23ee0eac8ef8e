export const freightTemplateApi = {}
