import { computed, ref } from 'vue'
import type { SpecNames } from '@contract/families/shopProductApi'
import { emitEvent } from '@/shell/events'
import { toast } from '@/shell/feedback'
import { store } from '@/session/store'
import { useViewedShop } from '@/session/viewedShop'
import { request, succeeded } from '@/server/request'
import './events'

export const noteSpecNames = (shopId: string, names: SpecNames) =>
  (store.specsNameList = { ...store.specsNameList, [shopId]: names })

/** Reads quietly; without an answer the usual names stand there. */
export async function readSpecNames(userId: string) {
  const path = '/api/shopProductApi/doGetSpecsNameByUserId'
  const reply = await request.get(path, { userId }, { quiet: true })
  if (!succeeded(reply)) return undefined
  noteSpecNames(userId, reply.data)
  return reply.data
}

/** The shop's names for colours and sizes; their headings can be typed over. */
export function useSpecNames() {
  const shop = useViewedShop()
  const stored = computed(
    () => store.specsNameList[shop.othersid] ?? { specsOne: '颜色', specsTwo: '尺码' },
  )
  const names = ref<SpecNames>({ ...stored.value })
  const typing = ref<'specsOne' | 'specsTwo' | ''>('')

  async function readNames() {
    const read = await readSpecNames(shop.othersid)
    if (!typing.value && read) names.value = { ...read }
  }
  // The mall home knows them; an editor that was opened by its address doesn't.
  if (!store.specsNameList[shop.othersid]) void readNames()

  async function saveNames() {
    const typed = typing.value
    if (!typed) return
    typing.value = ''
    if (!names.value[typed].trim()) {
      names.value[typed] = stored.value[typed]
      return
    }
    // A colleague may have given the other one a new name.
    const fields = { [typed]: names.value[typed] }
    if (!succeeded(await request.post('/api/shopProductApi/updateSpecsName', fields))) return
    noteSpecNames(shop.othersid, { ...names.value })
    emitEvent('updateSpecsName', { ...names.value })
    toast('修改成功')
  }
  return { names, typing, saveNames }
}
