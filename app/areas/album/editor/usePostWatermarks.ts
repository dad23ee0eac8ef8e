import type { PostEditRecord } from '@contract/families/productAlbumApi'
import { useDraft } from '@/shell/screen'
import type { PostMedia } from './usePostMedia'

/** The pictures of an own post as they were without watermarks, so that these can be taken off again. */
export function usePostWatermarks() {
  /** By the address of the picture that shows. */
  const originals = useDraft<Record<string, string>>('originals', {})
  const had = useDraft('hadWatermarks', false)
  return {
    originals,
    load({ imageList, originalList, watermarkList }: PostEditRecord) {
      originals.value = Object.fromEntries(originalList.map((bare, at) => [imageList[at], bare]))
      had.value = watermarkList.length > 0
    },
    /** The pictures for these watermarks; what nobody knows of stays on them. */
    under: (watermarks: unknown[], stored: PostMedia): PostMedia =>
      had.value && !watermarks.length
        ? { ...stored, images: stored.images.map((picture) => originals.value[picture] ?? picture) }
        : stored,
  }
}
