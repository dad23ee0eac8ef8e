import { courierService } from '../../providers'
import { arePaymentsReal } from '../../providers/paymentWays'
import { settings } from '../../settings'
import { bills } from './bills'
import { codes } from './codes'
import { companies } from './companies'
import { connections } from './connections'
import { goodsMaps } from './goodsMaps'
import { logs } from './logs'
import { merchants } from './merchants'
import { onlinePayments } from './onlinePayments'
import { opinions } from './opinions'
import { papers } from './papers'
import { parcels } from './parcels'
import { prizes } from './prizes'
import type { DeskPage } from './parts'
import { payments } from './payments'
import { records } from './visits'
import { shops } from './shops'
import { warehouses } from './warehouses'
import { withdrawals } from './withdrawals'

/** Every subject of the operator desk, in the order of its menu. */
export const deskPages = (): DeskPage[] => [
  codes,
  withdrawals,
  ...(arePaymentsReal() ? [onlinePayments] : []),
  shops,
  companies,
  merchants,
  papers,
  ...(settings.standIns.couriers && !courierService() ? [parcels] : []),
  bills,
  payments,
  warehouses,
  opinions,
  goodsMaps,
  prizes,
  logs,
  connections,
  records,
]
