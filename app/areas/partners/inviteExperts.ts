import { programmeOwners } from '@contract/rules/partner'
import { expertCard } from './invitation'
import { miniProgramCard } from '@/platform/share'
import { tell, whileBusy } from '@/shell/feedback'
import { request, succeeded } from '@/server/request'
import { account, mayI } from '@/session/account'
import { store } from '@/session/store'

/** Shares the invitation of the shop whose programme it is, once there is one. */
export async function inviteExperts() {
  const ofUpper = !mayI('leadExperts')
  const reply = await whileBusy(() =>
    request.get('/api/expertApi/doGetExpertConfigByUserId', {
      type: ofUpper ? programmeOwners.upper : programmeOwners.caller,
    }),
  )
  if (!succeeded(reply)) return
  if (!reply.data.expertConfig)
    return tell(ofUpper ? '您的上级未开启达人功能' : '您尚未开启达人功能')
  await miniProgramCard(expertCard(ofUpper ? account().upperId : store.userInfo.userId))
}
