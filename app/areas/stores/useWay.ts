import { reactive } from 'vue'
import type { OfflineStore } from '@contract/families/userInfoApi'
import { openMapApp } from '@/platform/location'
import { chooseAction, tell, toast } from '@/shell/feedback'
import { mapApps } from './mapApps'

/** The way to a store: on a map of our own, or in an app of the phone. */
export function useWay() {
  const way = reactive({
    store: undefined as OfflineStore | undefined,
    shown: false,
    show(store: OfflineStore) {
      if (!store.latitude) return toast('导航失败,请致电店家或手动导航')
      way.store = store
      way.shown = true
    },
    async choose(store: OfflineStore) {
      const apps = mapApps.map(({ name, link }) => ({ text: name, value: link }))
      const link = await chooseAction(apps, { title: '选择地图应用', cancel: '取消' })
      if (!link || (await openMapApp(link(store)))) return
      await tell('本机未安装指定的地图应用')
      way.show(store)
    },
  })
  return way
}
