import { onScopeDispose, reactive } from 'vue'
import { toast } from '@/shell/feedback'
import { useDraft } from '@/shell/screen'
import { useViewedShop } from '@/session/viewedShop'
import { useReading } from '@/server/reading'
import { request, succeeded } from '@/server/request'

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

  const timer = setInterval(read, patience)
  onScopeDispose(() => clearInterval(timer))

  async function read() {
    const team = await load()
    if (team && (team.list.length === teamSize || !team.reward)) clearInterval(timer)
  }

  /** The red packet of an invitation is taken first, and only once, also through a reload. */
  const accepted = useDraft('accepted', false)
  async function accept(teamActivityId: string) {
    const reply = await request.post('/api/couponApi/joinTeamActivity', { teamActivityId })
    // After a lost connection a reload asks again.
    accepted.value = !!reply.code
    if (succeeded(reply)) toast(`恭喜您获得${reply.data.reward}元红包`, { icon: 'success' })
  }
  if (invitation && !accepted.value) void accept(invitation)
  void read()
  return reactive({ team: data, failed, read })
}
