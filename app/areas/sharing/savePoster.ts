/*
 * Saves one poster to the album behind a busy notice.
 */
import { whileBusy } from '@/shell/feedback'
import { saveAndTell } from '@/session/album'

export const savePoster = (address: string) =>
  whileBusy(() => saveAndTell([address], '已经保存到相册，可以分享了'), '保存中...')
