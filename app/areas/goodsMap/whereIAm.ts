import { openSettings } from '@/platform/device'
import { currentPosition } from '@/platform/location'
import { askForPlace } from '@/platform/placePermission'
import { ask, toast } from '@/shell/feedback'

/** Asks until the phone may tell where it is; false when the user would rather leave. */
export async function mayLocate() {
  while ((await askForPlace()) !== 'granted') {
    const text = '获取当前权限可以帮助你更好使用小程序'
    if (!(await ask(text, { title: '地理授权' }))) return false
    await openSettings()
  }
  return true
}

export async function locate() {
  const position = await currentPosition()
  if (!position) setTimeout(() => toast('请检测手机地理定位是否开启'), 500)
  return position
}
