import { bills } from './bills'
import { codes } from './codes'
import { goodsMaps } from './goodsMaps'
import { logs } from './logs'
import { opinions } from './opinions'
import { papers } from './papers'
import { parcels } from './parcels'
import type { DeskPage } from './parts'
import { payments } from './payments'
import { records } from './visits'
import { warehouses } from './warehouses'
import { withdrawals } from './withdrawals'

/** Every subject of the operator desk, in the order of its menu. */
export const deskPages: DeskPage[] = [
  codes,
  withdrawals,
  papers,
  parcels,
  bills,
  payments,
  warehouses,
  opinions,
  goodsMaps,
  logs,
  records,
]
