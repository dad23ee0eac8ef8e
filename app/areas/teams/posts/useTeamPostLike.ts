import type { TeamPost } from '@contract/families/teamApi'
import { request, succeeded } from '@/server/request'

/** Likes a post of a team, or takes that back; one tap at a time for each post. */
export function useTeamPostLike() {
  const running = new Set<string>()
  return async (post: TeamPost) => {
    const { teamProductRecordId } = post
    if (running.has(teamProductRecordId)) return
    running.add(teamProductRecordId)
    const isLike = post.isLike ? 0 : 1
    const wish = { teamProductRecordId, isLike }
    const reply = await request.post('/api/teamApi/updateTeamProductLike', wish)
    running.delete(teamProductRecordId)
    if (!succeeded(reply)) return
    post.isLike = isLike
    post.likeNum += isLike ? 1 : -1
  }
}
