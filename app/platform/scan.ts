import { writeLog } from './log'
import { openOverlay } from './overlay'
import { wechatHelps } from './wechatCard'

/** Reads a code with the camera, from a picture, or as it is typed. Nothing: the user left. */
export async function scanCode(options: { title?: string } = {}) {
  if (wechatHelps)
    try {
      const { scanByWechat } = await import('./wechatPage')
      return await scanByWechat()
    } catch (error) {
      writeLog(`微信扫码: ${error}`)
    }
  return openOverlay<string>('scanner', options)
}
