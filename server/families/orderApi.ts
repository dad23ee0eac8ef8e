import { orderApi } from '@contract/families/orderApi'
import { answer } from '../answer'
import { courierCompanies } from '../domain/orders/couriers'

export default answer(orderApi, {
  async doGetLogisticsCompany() {
    return { list: courierCompanies }
  },
})
