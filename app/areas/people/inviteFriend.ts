import { smallPicture } from '@/platform/pictureAddress'
import { miniProgramCard } from '@/platform/share'

/** Sends a card that asks its reader to follow. */
export const inviteFriend = (me: { name: string; head: string }, path: string) =>
  miniProgramCard({
    title: `${me.name} + 请求添加您为好友,关注我不迷路哦~`,
    image: smallPicture(me.head),
    path,
  })
