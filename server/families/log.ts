/*
 * Tells callers whether their log is awaited, as '1' or '0', and keeps the log that they upload.
 */
import { log as logFamily } from '@contract/families/log'
import { answer } from '../answer'
import { isLogAwaited, keepLog } from '../domain/accounts/logs'

export default answer(logFamily, {
  async doGetUserLogState(_, { caller, db }) {
    return { isUpload: (await isLogAwaited(db, caller.userId)) ? '1' : '0' }
  },
  async uploadLog({ log }, { caller, db }) {
    await keepLog(db, caller.userId, log)
  },
})
