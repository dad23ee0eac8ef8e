/** The purposes of a code that is sent to a phone, with the codes of the wire. */
export const codePurposes = {
  register: '1',
  password: '2',
  signIn: '3',
  /** A phone that isn't an account's own: at the goods map, for a merchant or for staff. */
  check: '4',
  wechat: '5',
  /** Whoever waits for parcels there. */
  parcels: '6',
} as const
export type CodePurpose = keyof typeof codePurposes

/** The proofs of a sign-in, with the codes of the wire. */
export const signInProofs = { password: '1', code: '2' } as const
