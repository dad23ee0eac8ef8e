import { toast } from '@/shell/feedback'
import { pickFiles } from './pickFiles'

export interface Sound {
  /** A local address: it can be played and uploaded. */
  src: string
  seconds: number
}

export interface Recording {
  /** Ends it; nothing when there is no second of sound. */
  stop: () => Promise<Sound | undefined>
  /** Ends it and throws it away. */
  cancel: () => void
}

/** The first that both this browser can write and an iPhone can play. */
const kinds = ['audio/mp4', 'audio/ogg;codecs=opus', 'audio/webm;codecs=opus']

/** Whether a page may listen itself; on plain http and in old browsers `pickSound` is the way. */
export const canRecord = () => Boolean(navigator.mediaDevices && globalThis.MediaRecorder)

/** Starts to record. Nothing: the microphone was refused, and the user has been told. */
export async function startRecording(): Promise<Recording | undefined> {
  const stream = canRecord()
    ? await navigator.mediaDevices.getUserMedia({ audio: true }).catch(() => undefined)
    : undefined
  if (!stream) return void toast('无法使用麦克风，请允许访问后再试')
  const mimeType = kinds.find((kind) => MediaRecorder.isTypeSupported(kind))
  const recorder = new MediaRecorder(stream, mimeType ? { mimeType } : {})
  const parts: Blob[] = []
  const start = performance.now()
  recorder.ondataavailable = ({ data }) => parts.push(data)
  recorder.start()
  const end = () => {
    if (recorder.state !== 'inactive') recorder.stop()
    stream.getTracks().forEach((track) => track.stop())
  }
  return {
    async stop() {
      const seconds = Math.round((performance.now() - start) / 1000)
      const whole = new Promise((resolve) => (recorder.onstop = resolve))
      end()
      await whole
      if (seconds < 1) return undefined
      const type = recorder.mimeType.split(';')[0]
      return { src: URL.createObjectURL(new Blob(parts, type ? { type } : {})), seconds }
    },
    cancel: end,
  }
}

/** Opens the phone's own recorder, or lets the user choose a sound file. */
export async function pickSound(): Promise<Sound | undefined> {
  const [file] = await pickFiles({ accept: 'audio/*', capture: true })
  if (!file) return
  const src = URL.createObjectURL(file)
  const player = new Audio(src)
  await new Promise((resolve) => {
    player.onloadedmetadata = player.onerror = resolve
    setTimeout(resolve, 3000)
  })
  return { src, seconds: Number.isFinite(player.duration) ? Math.round(player.duration) : 0 }
}

let playing: { player: HTMLAudioElement; end: () => void } | undefined

/** Plays one sound at a time; resolves when it ends, also because another one began. */
export function playSound(src: string): Promise<void> {
  stopSound()
  return new Promise((resolve) => {
    const player = new Audio(src)
    const end = () => {
      if (playing?.player === player) playing = undefined
      resolve()
    }
    playing = { player, end }
    player.onended = end
    player.onerror = () => {
      toast('语音无法播放')
      end()
    }
    player.play().catch(end)
  })
}

export function stopSound() {
  const last = playing
  playing = undefined
  last?.player.pause()
  last?.end()
}
