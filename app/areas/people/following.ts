import { toast, whileBusy } from '@/shell/feedback'
import { request, succeeded } from '@/server/request'

/** Follows somebody, or no longer does and says so. Answers whether that was done. */
export async function turnFollowing(friendUserId: string, on: boolean) {
  const path = on ? '/api/friendsApi/followUser' : '/api/friendsApi/cancelFollowUser'
  if (!succeeded(await whileBusy(() => request.post(path, { friendUserId })))) return false
  if (!on) toast('取消关注')
  return true
}
