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

/** Whether a parcel still comes to its receiver, goes back to its sender, or can't be found. */
export type Fate = 'comes' | 'returns' | 'lost'

/** A parcel in trouble is brought later, unless its courier says that it is gone. */
export function fateOf(state: number, latest = ''): Fate {
  if (state === trackingStates.refused || state === trackingStates.returned) return 'returns'
  return state === trackingStates.troubled && /丢失|遗失/.test(latest) ? 'lost' : 'comes'
}
