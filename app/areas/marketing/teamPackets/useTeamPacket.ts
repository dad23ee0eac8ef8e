import { onScopeDispose, reactive } from 'vue'
import { toast } from '@/shell/feedback'
import { useDraft } from '@/shell/screen'
import { useViewedShop } from '@/session/viewedShop'
import { useReading } from '@/server/reading'
import { request, succeeded, type RequestOptions } from '@/server/request'

const teamSize = 3
const patience = 10_000

/** The viewer's team for the shop in view; friends appear while it isn't complete. */
export function useTeamPacket(invitation: string | undefined) {
  const shop = useViewedShop()
  const { data, failed, load } = useReading(() =>
    request.get(
      '/api/couponApi/doGetMyTeamActivity',
      { shopUserId: shop.othersid, version: 1 },
      { quiet: true },
    ),
  )

  const timer = setInterval(() => {
    void accept({ quiet: true })
    void read()
  }, patience)
  onScopeDispose(() => clearInterval(timer))

  async function read() {
    const team = await load()
    const isOver = team && (team.list.length === teamSize || !team.reward)
    if (isOver && (accepted.value || !invitation)) clearInterval(timer)
  }

  /** The red packet of an invitation is taken first, and only once, also through a reload. */
  const accepted = useDraft('accepted', false)
  let accepting = false
  async function accept(options?: RequestOptions) {
    if (!invitation || accepted.value || accepting) return
    accepting = true
    const wish = { teamActivityId: invitation }
    const reply = await request.post('/api/couponApi/joinTeamActivity', wish, options)
    accepting = false
    // After a lost connection it is asked again, with the friends or after a reload.
    accepted.value = !!reply.code
    if (succeeded(reply)) toast(`恭喜您获得${reply.data.reward}元红包`, { icon: 'success' })
  }
  void accept()
  void read()
  return reactive({ team: data, failed, read })
}
