import { useReading } from '@/server/reading'
import { request } from '@/server/request'

/** Who is in a group chat, and what the user may do with them. */
export const useMembers = (teamId: string, which: { isDelete?: boolean } = {}) =>
  useReading((options) =>
    request.get('/api/teamApi/doGetTeamPeopleList', { teamId, ...which }, options),
  )
