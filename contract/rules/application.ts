import { statesWith, type StepTable } from './steps'

/**
 * What somebody asks of a shop and waits for: another address for an order, a company's prices, a
 * place in a group chat, to sell as its partner; with the codes of the wire.
 */
export const applicationStates = { asked: '1', granted: '2', refused: '3' } as const
export type ApplicationState = keyof typeof applicationStates

const isCurrent: Record<ApplicationState, boolean> = { asked: true, granted: true, refused: false }
/** As long as one stands there nobody can ask the same again. */
export const currentApplications = statesWith(isCurrent, true)

export const applicationSteps = {
  grant: { by: ['seller'], from: ['asked'], to: 'granted' },
  refuse: { by: ['seller', 'server'], from: ['asked'], to: 'refused' },
} as const satisfies StepTable<ApplicationState>

/** What a seller answers, by its code. */
export const answerTo = (code: '2' | '3') => (code === '2' ? 'grant' : 'refuse')

/** How far the papers of a shop got, with the codes of the wire. */
export const paperStates = { none: '0', ...applicationStates } as const
export type PaperState = keyof typeof paperStates

/** To sell for a shop is paid for first, unless both settle that themselves; with the codes of the wire. */
export const partnerStates = { unpaid: '0', ...applicationStates } as const
export type PartnerState = keyof typeof partnerStates

export const partnerSteps = {
  apply: { by: ['server'], from: ['unpaid'], to: 'asked' },
  ...applicationSteps,
} as const satisfies StepTable<PartnerState>
