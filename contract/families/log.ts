import { me, text } from '../fields'
import { answers, post, postJson } from '../operation'

/** Whoever looks after the service may ask for what an app has written down today. */
export const log = {
  /** "1": this user's log is wanted. */
  doGetUserLogState: post({ userId: me }, answers<{ isUpload: '0' | '1' }>(), { reads: true }),
  /** Its last part, if it is long. */
  uploadLog: postJson({ userId: me, log: text(500_000) }),
}
