import { bills } from './bills'
import { codes } from './codes'
import { goodsMaps } from './goodsMaps'
import type { DeskPage } from './parts'
import { logs } from './logs'
import { opinions } from './opinions'
import { parcels } from './parcels'
import { payments } from './payments'
import { records } from './visits'
import { warehouses } from './warehouses'
import { withdrawals } from './withdrawals'

/** Every subject of the operator desk, in the order of its menu. */
export const deskPages: DeskPage[] = [
  codes,
  withdrawals,
  parcels,
  bills,
  payments,
  warehouses,
  opinions,
  goodsMaps,
  logs,
  records,
]
