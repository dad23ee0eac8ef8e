import { codes } from './codes'
import { goodsMaps } from './goodsMaps'
import type { DeskPage } from './parts'
import { logs } from './logs'
import { merchants } from './merchants'
import { opinions } from './opinions'
import { parcels } from './parcels'
import { prizes } from './prizes'
import { records } from './visits'
import { withdrawals } from './withdrawals'

/** Every subject of the operator desk, in the order of its menu. */
export const deskPages: DeskPage[] = [
  codes,
  withdrawals,
  merchants,
  parcels,
  opinions,
  goodsMaps,
  prizes,
  logs,
  records,
]
