import type { StaffUser } from '@contract/families/companyApi'
import './events'
import { ask, toast, whileBusy } from '@/shell/feedback'
import { request, succeeded } from '@/server/request'

type Member = Pick<StaffUser, 'id' | 'state'>

/** Closes an open account or opens a closed one; answers what it is now, if it changed. */
export async function turnStaff({ id: staffId, state }: Member) {
  if (!(await ask('确定要修改此员工状态'))) return undefined
  const next = state === '1' ? '2' : '1'
  const path = '/api/companyApi/updateStaffUserState'
  const reply = await whileBusy(() => request.post(path, { staffId, state: next }))
  return succeeded(reply) ? next : undefined
}

/** Answers whether they are gone. */
export async function dismissStaff({ id: staffId }: Member) {
  if (!(await ask('确定要删除此员工'))) return false
  const path = '/api/companyApi/deleteStaffUser'
  if (!succeeded(await whileBusy(() => request.post(path, { staffId })))) return false
  toast('删除成功')
  return true
}

/** What somebody earns, "5%" or "2元/件". */
export const payOf = ({ commissionType, proportion, rebate }: StaffUser) =>
  commissionType === '1' ? `${proportion}%` : `${rebate}元/件`
