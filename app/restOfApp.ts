import { keepNumbersClean } from '@/platform/numberFields'
import AlbumTabBar from '@/areas/people/AlbumTabBar.vue'
import { albumTabs } from '@/areas/people/tabs'
import { followKeyboard } from '@/platform/keyboard'
import { keepPageWhenPulled } from '@/platform/pulling'
import { registerWindows } from '@/platform/overlay'
import { storage } from '@/platform/storage'
import { standInWindows } from '@/standIns/standIns'
import { leadOnByKey } from '@/shell/nextField'
import { tabBars } from '@/shell/tabs'

export { popups, routes } from '@/areas/routes'
export { default as FeedbackHost } from '@/shell/FeedbackHost.vue'
export { default as NavigationBar } from '@/shell/NavigationBar.vue'
export { default as PopupWindow } from '@/shell/PopupWindow.vue'
export { default as PullDown } from '@/shell/PullDown.vue'
export { default as SkeletonRows } from '@/components/SkeletonRows.vue'
export { readQuery } from '@/shell/rows'

tabBars.push({ bar: AlbumTabBar, screens: albumTabs })

// All screens with numbers to type come after this.
keepNumbersClean()
followKeyboard()
keepPageWhenPulled()
leadOnByKey()

// What was on its way when the app was closed goes on by itself.
const waits = (key: string) => Object.keys(storage.get(key) ?? {}).length > 0
if (waits('unsentMessages')) void import('@/areas/chat/outbox')
if (waits('goodsCards')) void import('@/areas/teams/allocation/goodsCard')

registerWindows({
  keepByHand: () => import('@/components/windows/KeepByHand.vue'),
  notice: () => import('@/components/windows/NoticeBanner.vue'),
  oneMoreTap: () => import('@/components/windows/OneMoreTap.vue'),
  pictures: () => import('@/components/windows/PicturePreview.vue'),
  wechatShare: () => import('@/components/windows/WechatShare.vue'),
  ...standInWindows,
})
