/*
 * Gathers the figures of the album's centre in one reactive object. Whenever the screen shows, a
 * new day begins or a notice comes, all readings start together; each one that succeeds replaces
 * its own field, and a failed one leaves the former figure standing.
 */
import { reactive } from 'vue'
import type { VisitorCounters } from '@contract/families/shopDataApi'
import type { MessageCounts, MyHome } from '@contract/families/userInfoApi'
import { readMyInfo } from '@/areas/accounts/reads'
import { countNewFans } from '@/areas/people/reads'
import { onNewDay } from '@/platform/chinaDay'
import { onShow } from '@/shell/screen'
import { useLastSeen } from '@/session/lastSeen'
import { store } from '@/session/store'
import { readVisitCounters } from '@/areas/people/visitors/reads'
import { request, succeeded } from '@/server/request'
import { onNotice } from '@/server/socket'
import { readIsLive } from './reads'

interface Figures {
  info: Partial<MyHome>
  messages: Partial<MessageCounts>
  visitors: Partial<VisitorCounters>
  /** A live broadcast is announced. */
  isLive?: boolean
}
/**
 * Lives with the module, so it outlasts a single use of the centre.
 */
const known = new Map<string, Figures>()

/** The figures of the album's centre. Each reading comes when it comes, and may fail alone. */
export function useAlbumCentre() {
  const { last, keep } = useLastSeen(known)
  const { head, name } = store.userInfo
  // Without earlier figures the user's head and name from the store fill in until the first reply.
  const figures: Figures = reactive(last ?? { info: { head, name }, messages: {}, visitors: {} })
  keep(figures)
  /** A lost connection is told once, not again to somebody who only comes back. */
  const options = { quiet: false }

  async function readInfo() {
    const reply = await readMyInfo(options)
    if (succeeded(reply)) figures.info = reply.data
  }
  async function readMessages() {
    const reply = await request.get('/api/userInfoApi/doGetSystemMessageRead2', {}, options)
    if (succeeded(reply)) figures.messages = reply.data
  }
  async function readVisitors() {
    const reply = await readVisitCounters('album', options)
    if (succeeded(reply)) figures.visitors = reply.data
  }
  async function readLive() {
    const reply = await readIsLive(options)
    if (succeeded(reply)) figures.isLive = reply.data
  }
  async function read() {
    // The count of new fans is only set going and awaited here; its result doesn't go into the
    // figures.
    const all = [readInfo(), readMessages(), readVisitors(), readLive(), countNewFans(options)]
    await Promise.all(all)
    // The readers share this one object, so rounds started from now on are quiet. It comes after
    // the wait, to let the whole first round speak.
    options.quiet = true
  }
  onShow(read)
  onNewDay(read)
  onNotice(read)
  return figures
}
