import { programmeOwners } from '@contract/rules/partner'
import { expertCard } from './invitation'
import { miniProgramCard } from '@/platform/share'
import { ask, tell, whileBusy } from '@/shell/feedback'
import { openScreen } from '@/shell/stack'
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
  if (!reply.data.expertConfig) {
    if (ofUpper) return tell('您的上级未开启达人功能')
    if (await ask('您尚未开启达人功能', { ok: '去开启' }))
      openScreen('pages/shopMall/person/intelligent/setting')
    return
  }
  await miniProgramCard(expertCard(ofUpper ? account().upperId : store.userInfo.userId))
}
