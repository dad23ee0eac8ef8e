import { person } from './person'
import { stores } from './stores'

export type * from './person'
export type * from './stores'

/** What belongs to a person, written in parts, one a subject. */
export const userInfoApi = { ...person, ...stores }
