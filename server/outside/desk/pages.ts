import { codes } from './codes'
import { papers } from './papers'
import type { DeskPage } from './parts'
import { logs } from './logs'
import { opinions } from './opinions'
import { parcels } from './parcels'
import { records } from './visits'
import { withdrawals } from './withdrawals'

/** Every subject of the operator desk, in the order of its menu. */
export const deskPages: DeskPage[] = [codes, withdrawals, papers, parcels, opinions, logs, records]
