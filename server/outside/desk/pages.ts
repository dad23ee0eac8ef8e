import { codes } from './codes'
import { goodsMaps } from './goodsMaps'
import { logs } from './logs'
import { opinions } from './opinions'
import { papers } from './papers'
import { parcels } from './parcels'
import type { DeskPage } from './parts'
import { records } from './visits'
import { withdrawals } from './withdrawals'

/** Every subject of the operator desk, in the order of its menu. */
export const deskPages: DeskPage[] = [
  codes,
  withdrawals,
  papers,
  parcels,
  opinions,
  goodsMaps,
  logs,
  records,
]
