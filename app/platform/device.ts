import { tell } from '@/shell/feedback'

const agent = navigator.userAgent

/** An iPad calls itself a Mac. */
const isApple =
  /iPhone|iPad|iPod/.test(agent) || (/Mac/.test(agent) && navigator.maxTouchPoints > 1)

function systemOf() {
  if (isApple) return 'iOS'
  return /Android/.test(agent) ? 'Android' : 'web'
}

export const device = {
  system: systemOf(),
  /** WeChat's own browser keeps no files and shares nothing by a call. */
  inWechat: /MicroMessenger/.test(agent),
  /** Put on the home screen, without the browser's bars. */
  installed: matchMedia('(display-mode: standalone)').matches,
} as const

/** Only a page on the home screen may turn the phone; elsewhere nothing happens. */
export async function turnTo(orientation: 'portrait' | 'landscape' | 'any') {
  const screen = window.screen.orientation as
    { lock?: (to: string) => Promise<void>; unlock?: () => void } | undefined
  try {
    if (orientation === 'any') screen?.unlock?.()
    else await screen?.lock?.(orientation)
  } catch {
    // The phone stays as it is held.
  }
}

/** A page can't open the phone's settings; it can say where they are. */
export function openSettings() {
  const where = device.inWechat ? '微信' : '浏览器'
  return tell(`请打开手机的"设置"，找到${where}，允许它使用相关权限后再试`, { title: '权限设置' })
}

export function backToWechat() {
  location.href = 'weixin://'
}
