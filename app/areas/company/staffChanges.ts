import { staffStates } from '@contract/rules/company'
import { sumText } from '@contract/rules/sumText'
import './events'
import { ask, askDeletion, toast, whileBusy } from '@/shell/feedback'
import { request, succeeded } from '@/server/request'
import type { StaffMember } from './reads'

/** Closes an open account or opens a closed one; answers its new state, if it changed. */
export async function openOrClose({ id: staffId, state }: StaffMember) {
  if (!(await ask('确定要修改此员工状态'))) return undefined
  const next = state === 'open' ? 'closed' : 'open'
  const path = '/api/companyApi/updateStaffUserState'
  const reply = await whileBusy(() => request.post(path, { staffId, state: staffStates[next] }))
  return succeeded(reply) ? next : undefined
}

/** Answers whether the account has left the company. */
export async function dismissStaff({ id: staffId }: StaffMember) {
  const read = () => request.get('/api/companyApi/doGetStatisticsByStaffId', { staffId })
  const sold = await whileBusy(read)
  if (!succeeded(sold)) return false
  const { allCommission } = sold.data
  const earned = Number(allCommission) ? `累计提成${sumText(allCommission)}，请与对方结清。` : ''
  const ends = '对方将退出公司的团队和群聊，也不再看到公司的客户。'
  if (!(await askDeletion(earned + ends, '确定要删除此员工'))) return false
  const path = '/api/companyApi/deleteStaffUser'
  if (!succeeded(await whileBusy(() => request.post(path, { staffId })))) return false
  toast('删除成功')
  return true
}

/** The pay of staff, "5%" or "2元/件". */
export const payOf = ({ commissionType, proportion, rebate }: StaffMember) =>
  commissionType === 'percent' ? `${proportion}%` : `${rebate}元/件`
