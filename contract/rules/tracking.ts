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
