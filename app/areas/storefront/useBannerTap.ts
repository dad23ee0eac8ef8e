/*
 * Decides what a tap on a banner does and gives back the handler for it. Cropping takes two steps:
 * the tap opens the cropper with the picture and its place, and the answer handler registered at
 * setup uploads the result. That path and a full replacement both end in `save`, which posts the
 * whole list and then reloads the header, from which the banners are derived.
 */
import { choosePictures, previewPictures } from '@/platform/pictures'
import { emitEvent } from '@/shell/events'
import { chooseAction, whileBusy } from '@/shell/feedback'
import { onAnswer, useScreen } from '@/shell/screen'
import { request, succeeded } from '@/server/request'
import '@/areas/products/events'
import type { MallHome } from './useMallHome'

/** Visitors look at the banner pictures that they tap; the owner changes them. */
export function useBannerTap({ header, banners, loadHeader }: MallHome) {
  const { openScreen } = useScreen()

  async function tapBanner(index: number) {
    // While the header is missing, the viewer counts as a visitor, so a tap only previews.
    if (!header.value?.isMe) return previewPictures(banners.value, index)
    if (!banners.value.length) return replaceAll()
    const choice = await chooseAction([
      { text: '裁剪相册封面', value: 'crop' },
      { text: '更换相册封面', value: 'replace' },
    ])
    if (choice === 'replace') return replaceAll()
    if (choice !== 'crop') return
    // Frame and result share the proportion 7:3: 350 by 150 is doubled to 700 by 300.
    openScreen('pages/imageCropper', {
      img: banners.value[index],
      destWidth: 700,
      destHeight: 300,
      rectWidth: 350,
      rectHeight: 150,
      fileType: 'png',
      place: index,
    })
  }

  onAnswer('pages/imageCropper', (picture, { place }) =>
    whileBusy(async () => {
      const { uploadPicture } = await import('@/server/upload')
      const address = await uploadPicture(picture, '/upload/uploadFileByHead')
      // Only the picture at `place` changes: [a, b, c] with place 1 is saved as [a, new, c].
      // Without an address nothing is saved.
      if (address) await save(banners.value.map((old, n) => (n === place ? address : old)))
    }, '图片裁剪中'),
  )

  async function replaceAll() {
    const chosen = await choosePictures({ count: 4 })
    if (!chosen.length) return
    await whileBusy(async () => {
      const { uploadPicture } = await import('@/server/upload')
      const addresses: string[] = []
      // One after another, so that they stand in the order in which they were chosen.
      for (const { src } of chosen) {
        const address = await uploadPicture(src, '/upload/uploadFileByHead')
        // One failed upload ends the whole replacement before `save`, so the old banners stay.
        if (!address) return
        addresses.push(address)
      }
      if (await save(addresses)) emitEvent('albumChanged', { what: 'head' })
    }, '图片上传中')
  }

  async function save(addresses: string[]) {
    const fields = { backgroundImage: addresses }
    const reply = await request.post('/api/userInfoApi/updateUserBackgroundImage', fields)
    if (succeeded(reply)) await loadHeader()
    return succeeded(reply)
  }

  return tapBanner
}
