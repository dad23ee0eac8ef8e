import { answers, get } from '../operation'

export interface CourierCompany {
  name: string
  logisticsCode: string
}

export const orderApi = {
  doGetLogisticsCompany: get({}, answers<{ list: CourierCompany[] }>(), { open: true }),
}
