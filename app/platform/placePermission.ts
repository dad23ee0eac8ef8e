import { device } from './device'
import { currentPosition } from './location'

const browserState = () =>
  navigator.permissions
    ?.query({ name: 'geolocation' })
    .then(({ state }) => state)
    .catch(() => undefined)

/** False where the phone would have to ask first: only Android does, and only over https. */
export const mayTellPlace = async () =>
  device.system !== 'Android' || !isSecureContext || (await browserState()) === 'granted'

/** Asks where needed, and answers when the user has. */
export async function askForPlace(): Promise<'granted' | 'refused' | 'refusedForGood'> {
  if ((await mayTellPlace()) || (await currentPosition())) return 'granted'
  const state = await browserState()
  // Allowed, but the phone couldn't tell where it is.
  if (state === 'granted') return 'granted'
  return state === 'denied' ? 'refusedForGood' : 'refused'
}
