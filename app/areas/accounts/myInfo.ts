import { onMounted, reactive } from 'vue'
import type { MyInfo } from '@contract/families/userInfoApi'
import { onEvent } from '@/shell/events'
import { succeeded } from '@/server/request'
import './profileEvents'
import { readMyInfo } from './reads'

const unknown: Omit<MyInfo, 'userId'> = {
  head: '',
  name: '',
  autograph: '',
  phone: '',
  telephone: '',
  wechatAccount: '',
  wechatImage: '',
}
const fields = Object.keys(unknown) as (keyof typeof unknown)[]

/**
 * The own record: as the opener knows it, as the editors above change it, and as the server has it.
 * After a reload nobody has heard the editor, and an address brings no record.
 */
export function useMyInfo(known: Partial<MyInfo>) {
  const info = reactive({ ...unknown })
  for (const field of fields) info[field] = known[field] ?? ''

  onEvent('userInfo', ({ field, text }) => (info[field] = text))
  onMounted(async () => {
    const shown = { ...info }
    const reply = await readMyInfo({ quiet: true })
    if (!succeeded(reply)) return
    // A field that was changed here meanwhile is newer.
    for (const field of fields) if (info[field] === shown[field]) info[field] = reply.data[field]
  })
  return info
}
