import { onScopeDispose, reactive } from 'vue'
import type { TeamRedPacket } from '@contract/families/couponApi'
import { toast } from '@/shell/feedback'
import { useDraft } from '@/shell/screen'
import { useViewedShop } from '@/session/viewedShop'
import { request, succeeded } from '@/server/request'

const teamSize = 3
const patience = 10_000

/** The viewer's team for the shop in view; friends appear while it isn't complete. */
export function useTeamPacket(invitation: string | undefined) {
  const shop = useViewedShop()
  const packet = reactive({
    team: undefined as TeamRedPacket | undefined,
    failed: false,
    read,
  })

  const timer = setInterval(read, patience)
  onScopeDispose(() => clearInterval(timer))

  async function read() {
    const reply = await request.get(
      '/api/couponApi/doGetMyTeamActivity',
      { shopUserId: shop.othersid, version: 1 },
      { quiet: true },
    )
    packet.failed = !succeeded(reply)
    if (!succeeded(reply)) return
    packet.team = reply.data
    if (reply.data.list.length === teamSize || !reply.data.reward) clearInterval(timer)
  }

  /** Who comes by a friend's invitation takes its red packet first, once also through a reload. */
  const accepted = useDraft('accepted', false)
  async function accept(teamActivityId: string) {
    const reply = await request.post('/api/couponApi/joinTeamActivity', { teamActivityId })
    // After a lost connection a reload asks again.
    accepted.value = !!reply.code
    if (succeeded(reply)) toast(`恭喜您获得${reply.data.reward}元红包`, { icon: 'success' })
  }
  if (invitation && !accepted.value) void accept(invitation)
  void read()
  return packet
}
