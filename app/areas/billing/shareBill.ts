import { cardPath, shareQuery } from '@/areas/sharing/shareLinks'
import { miniProgramCard } from '@/platform/share'
import { store } from '@/session/store'
import type { BillBook } from './books'

/** Sends a saved bill into a chat. */
export const shareBill = (
  { shareType: type }: BillBook,
  { id: xsId, shareKey: key }: { id: string; shareKey: string },
) =>
  miniProgramCard({
    title: '出货单分享',
    image: '/icons/512.png',
    path: cardPath(shareQuery('bill', { xsId, bindId: store.userInfo.userId, type, key })),
  })
