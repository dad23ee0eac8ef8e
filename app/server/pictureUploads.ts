import { computed, onScopeDispose, reactive, ref, watch } from 'vue'
import { replyCodes } from '@contract/reply'
import { toast } from '@/shell/feedback'
import { onClose, useDraft } from '@/shell/screen'
import { isLocal } from '@/platform/pictureAddress'
import { choosePictures } from '@/platform/pictures'
import { uploadToStorage, type UploadPath } from './upload'

export interface UploadingPicture {
  /** The same for as long as the picture stands in the list, wherever it is dragged. */
  id: number
  /** The stored address, or the local one for a picture just chosen. */
  src: string
  state: 'uploading' | 'failed' | 'done'
  /** From 0 to 1. */
  progress: number
  /** Where the server keeps it; "" until it does. */
  address: string
}

let lastId = 0
const atOnce = 3

/**
 * The pictures of an editor. Each is uploaded as soon as it is added, and its address is filed
 * under the picture itself, so that dragging and removing meanwhile can't mix them up. A failed one
 * stays in the list with its retry.
 */
export function usePictureUploads(
  options: {
    path?: UploadPath
    max?: number
    /** Addresses of those that it begins with. */
    stored?: string[]
    /** Name of a draft of the screen, by which they outlive a reload. */
    keptAs?: string
    still?: boolean
  } = {},
) {
  const { path = '/upload/uploadFile', max = 9, stored = [], keptAs, still } = options
  const pictures = ref<UploadingPicture[]>([])
  /** Chosen ones that are still being read. */
  const coming = ref(0)
  const waiting: (() => Promise<void>)[] = []
  const idle: (() => void)[] = []
  let running = 0
  let reading = Promise.resolve()
  let closed = false
  const locals = new Set<string>()
  onClose(() => (closed = true))
  onScopeDispose(() => {
    closed = true
    // A phone that is in use all day would keep every photo in its memory.
    locals.forEach(URL.revokeObjectURL)
  })

  function work() {
    while (!closed && running < atOnce && waiting.length) {
      running++
      void waiting.shift()!().finally(() => {
        running--
        work()
      })
    }
    if (!running && !waiting.length) idle.splice(0).forEach((resolve) => resolve())
  }

  function send(picture: UploadingPicture) {
    picture.state = 'uploading'
    picture.progress = 0
    waiting.push(async () => {
      if (!pictures.value.some(({ id }) => id === picture.id)) return
      const reply = await uploadToStorage(path, picture.src, fieldsOf(picture.src), {
        onProgress: (part) => (picture.progress = part),
      })
      const address = reply.data?.uploadFilePath ?? reply.data?.uploadFileName ?? ''
      const done = reply.code === replyCodes.done && address !== ''
      picture.state = done ? 'done' : 'failed'
      picture.address = done ? address : ''
      if (!done && !closed) toast(reply.msg || '图片上传失败，请重试')
    })
    work()
  }

  const count = computed(() => pictures.value.length + coming.value)
  const room = computed(() => max - count.value)

  /** Appends a picture, local or stored. */
  function add(src: string): UploadingPicture {
    const local = isLocal(src)
    const picture = reactive<UploadingPicture>({
      id: ++lastId,
      src,
      state: local ? 'uploading' : 'done',
      progress: local ? 0 : 1,
      address: local ? '' : src,
    })
    pictures.value.push(picture)
    if (local) {
      locals.add(src)
      send(picture)
    }
    return picture
  }
  const kept = keptAs ? useDraft(keptAs, stored) : ref(stored)
  // Of one that wasn't stored yet, a reload leaves an empty address.
  const lost = kept.value.filter((address) => !address).length
  kept.value.filter(Boolean).forEach(add)
  if (lost) toast(`有${lost}张图片还没有上传完成，请重新添加`)
  if (keptAs)
    watch(pictures, (list) => (kept.value = list.map(({ address }) => address)), {
      deep: true,
      immediate: true,
    })

  /** Lets the user choose as many as there is room for, or all of them `anew`. */
  async function choose({ anew = false } = {}) {
    const most = anew ? max : room.value
    if (most <= 0) return
    let read = () => {}
    let left = 0
    await choosePictures({
      count: most,
      still,
      onChosen(chosen) {
        reading = new Promise((resolve) => (read = resolve))
        coming.value += left = chosen
      },
      onEach({ src }) {
        if (anew) pictures.value = []
        anew = false
        coming.value--
        left--
        if (pictures.value.length < max) add(src)
      },
    })
    coming.value -= left
    read()
  }

  /**
   * Waits for what is still on its way and answers all addresses in the order shown; nothing when a
   * picture failed, which the user is told, or when the screen was left meanwhile.
   */
  async function settled(): Promise<string[] | undefined> {
    await reading
    if (running || waiting.length) await new Promise<void>((resolve) => idle.push(resolve))
    if (closed) return undefined
    if (pictures.value.every(({ state }) => state === 'done'))
      return pictures.value.map(({ address }) => address)
    toast('有图片上传失败，请重试或删除后再提交')
    return undefined
  }

  return {
    pictures,
    add,
    choose,
    settled,
    remove: (id: number) => (pictures.value = pictures.value.filter((one) => one.id !== id)),
    retry(id: number) {
      const picture = pictures.value.find((one) => one.id === id)
      if (picture?.state === 'failed') send(picture)
    },
    /** Pictures that are still being read count too. */
    count,
    room,
    coming,
    busy: computed(() => pictures.value.some(({ state }) => state === 'uploading')),
  }
}

/** A drawn frame stands for a video, and its stored name must say so. */
const fieldsOf = (src: string): Record<string, string> =>
  src.startsWith('data:') ? { isVideo: '1' } : {}
