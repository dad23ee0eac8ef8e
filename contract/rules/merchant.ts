/** Merchants who want to be paid online, with the codes of the wire; each kind needs other papers. */
export const merchantKinds = { soleTrader: '2', enterprise: '3' } as const
export type MerchantKind = keyof typeof merchantKinds
/** The same as the app's addresses count them. */
export const merchantNumbers: Record<MerchantKind, number> = { soleTrader: 1, enterprise: 2 }

/** The owners of the account to which their money goes, with the codes of the wire. */
export const accountOwners = { person: '1', company: '2' } as const
