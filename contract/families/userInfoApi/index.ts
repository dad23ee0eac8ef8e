import { agencies } from './agencies'
import { merchants } from './merchants'
import { person } from './person'
import { stores } from './stores'

export type * from './agencies'
export type * from './merchants'
export type * from './person'
export type * from './stores'

/** What belongs to a person, written in parts, one a subject. */
export const userInfoApi = { ...person, ...stores, ...merchants, ...agencies }
