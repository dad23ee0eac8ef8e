import { usePagedList } from '@/server/pagedList'
import { request, succeeded } from '@/server/request'

/** A group's messages from the newest back in time, those that match. */
export const useHistory = (
  teamId: string,
  which: () => { queryKey?: string; sendUserId?: string },
  endText = '',
) =>
  usePagedList(
    async (page) => {
      const reply = await request.get('/api/teamApi/doGetTeamChat', { teamId, ...which(), ...page })
      // A page comes with its oldest message first.
      return succeeded(reply) ? { ...reply, data: { list: [...reply.data.list].reverse() } } : reply
    },
    { size: 30, key: 'id', endText },
  )
