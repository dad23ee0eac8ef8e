import { messageOf } from './reads'
import { usePagedList } from '@/server/pagedList'
import { request } from '@/server/request'
import { translated } from '@/server/words'

/** A group's messages from the newest back in time, those that match. */
export const useHistory = (
  teamId: string,
  which: () => { queryKey?: string; sendUserId?: string },
  endText = '',
) =>
  usePagedList(
    async (page) =>
      translated(
        await request.get('/api/teamApi/doGetTeamChat', { teamId, ...which(), ...page }),
        // A page comes with its oldest message first.
        ({ list }) => ({ list: list.map(messageOf).reverse() }),
      ),
    { size: 30, key: 'id', endText },
  )
