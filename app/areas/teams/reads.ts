import { usePagedList } from '@/server/pagedList'
import { useReading } from '@/server/reading'
import { request } from '@/server/request'

/** A member of a team, and what they brought into it. */
export function useMemberPosts(teamId: string, userId: string) {
  return {
    profile: useReading(() =>
      request.get('/api/teamApi/doGetTeamUserDetailTop', { teamId, userId }),
    ),
    days: usePagedList(
      (page, options) => {
        const path = '/api/teamApi/doGetTeamUserDetailProductList'
        return request.get(path, { teamId, friendId: userId, ...page }, options)
      },
      { key: 'time' },
    ),
  }
}
