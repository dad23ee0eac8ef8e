import { device } from './device'
import { currentPosition } from './location'

type PermissionAnswer = 'granted' | 'refused' | 'refusedForGood'

const location = () =>
  navigator.permissions
    ?.query({ name: 'geolocation' })
    .then(({ state }) => state)
    .catch(() => undefined)

/**
 * A browser asks for the place only, on its own and only over https; everything else is allowed by
 * the tap itself.
 */
const mustAsk = (name: string) =>
  device.system === 'Android' && isSecureContext && name.endsWith('_LOCATION')

/** Whether the phone would have to ask. */
export const isGranted = async (name: string) => !mustAsk(name) || (await location()) === 'granted'

/** Asks where needed, and answers when the user has. */
export async function askPermission(name: string): Promise<PermissionAnswer> {
  if ((await isGranted(name)) || (await currentPosition())) return 'granted'
  const state = await location()
  // Allowed, but the phone couldn't tell where it is.
  if (state === 'granted') return 'granted'
  return state === 'denied' ? 'refusedForGood' : 'refused'
}
