import { text } from '../fields'
import { answers, get, postJson } from '../operation'

export const pushApi = {
  /** The key by which a phone lets this server, and no other, reach it while the app is closed. */
  getKey: get({}, answers<{ key: string }>(), { writes: true }),
  /** The address at which this phone is reached from now on, as its browser says it; unknown ones aren't kept. */
  keepSubscription: postJson(
    { endpoint: text(1000), p256dh: text(100), auth: text(40) },
    answers<{ kept: boolean }>(),
  ),
}
