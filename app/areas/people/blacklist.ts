import { toast, whileBusy } from '@/shell/feedback'
import { request, succeeded } from '@/server/request'

/** Puts somebody on the blacklist or takes them off it, and says so. */
export async function markBlack(friendId: string, isBlack: boolean) {
  const path = isBlack ? '/api/friendsApi/deleteBlacklist' : '/api/friendsApi/addBlacklist'
  if (!succeeded(await whileBusy(() => request.post(path, { friendId })))) return false
  toast(isBlack ? '移除拉黑成功' : '拉黑成功')
  return true
}
