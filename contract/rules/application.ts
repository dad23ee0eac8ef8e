import { statesWith, type StepTable } from './steps'

/**
 * The states of a wish that a shop has to answer: another address for an order, a company's prices, a
 * place in a group chat, to sell as its partner; with the codes of the wire.
 */
export const applicationStates = { asked: '1', granted: '2', refused: '3' } as const
export type ApplicationState = keyof typeof applicationStates

/** How far an application is. Once it is over one may ask again. */
const applicationStages: Record<ApplicationState, 'waiting' | 'agreed' | 'over'> = {
  asked: 'waiting',
  granted: 'agreed',
  refused: 'over',
}
export const waitingApplications = statesWith(applicationStages, 'waiting')
export const standingApplications = statesWith(applicationStages, 'waiting', 'agreed')
export const overApplications = statesWith(applicationStages, 'over')

export const applicationSteps = {
  grant: { by: ['seller'], from: waitingApplications, to: 'granted' },
  refuse: { by: ['seller', 'server'], from: waitingApplications, to: 'refused' },
} as const satisfies StepTable<ApplicationState>

/** The step by which a seller answers, by its code. */
export const answerTo = (code: '2' | '3') => (code === '2' ? 'grant' : 'refuse')

/** Applications to be a seller's agent: those that somebody made, and those that they got. */
export const agencySides = { made: '1', got: '2' } as const

/** How far the papers of a shop got, with the codes of the wire. */
export const paperStates = { none: '0', ...applicationStates } as const
export type PaperState = keyof typeof paperStates

/** How far somebody's wish to sell for a shop is; it reaches the shop once it is paid. With the codes of the wire. */
export const partnerStates = { unpaid: '0', ...applicationStates } as const
/** A partnership that has ended stays as a record, and is no application any more. */
export type PartnerState = ApplicationState | 'ended'

export const partnerSteps = {
  ...applicationSteps,
  /** One of the two has given up the account, or what they sold until then. */
  end: { by: ['server'], from: ['granted'], to: 'ended' },
} as const satisfies StepTable<PartnerState>
