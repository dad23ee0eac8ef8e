import { ask, toast } from '@/shell/feedback'
import { copyAndTell } from './clipboard'
import { device } from './device'

/** Opens the dialler with the number; a computer has none and offers to copy it. */
export async function callPhone(number: string | number) {
  const phone = String(number).replace(/[^\d+]/g, '')
  if (!phone) return void toast('暂无电话号码')
  if (device.system !== 'web') return void (location.href = `tel:${phone}`)
  if (await ask(phone, { title: '请用手机拨打', ok: '复制号码' })) await copyAndTell(phone)
}
