/** How far a parcel is, with the codes of the wire. */
export const trackingStates = {
  unknown: 0,
  travelling: 3,
  pickedUp: 4,
  troubled: 5,
  signedFor: 6,
  refused: 7,
  delivering: 8,
  returned: 9,
} as const
export type TrackingState = keyof typeof trackingStates

/** Goods that somebody takes along stand in the list of couriers too, and have no number. */
export const byHand = { name: '当面交付', logisticsCode: 'byhand' } as const

export const isByHand = ({ logisticsCode }: { logisticsCode?: string }) =>
  logisticsCode === byHand.logisticsCode

/** A label as forms ask for it: what changes hands lacks no number. */
export const numbered = <L extends { logisticsCode: string; logisticsNumber: string }>(
  label: L,
): L => (isByHand(label) ? { ...label, logisticsNumber: byHand.name } : label)
