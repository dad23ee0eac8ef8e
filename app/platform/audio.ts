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

/** On plain http and in old browsers a page can't listen; there `pickSound` is the way. */
export const canRecord = () => Boolean(navigator.mediaDevices && globalThis.MediaRecorder)

/** Browsers that can't say so answer nothing. */
async function mayListen() {
  const name = 'microphone' as PermissionName
  const right = await navigator.permissions?.query({ name }).catch(() => undefined)
  return right?.state === 'granted'
}

/**
 * While the browser asks, the finger has left the button: a recording would never end. Where it can't say
 * whether it will ask, the time tells that it did; a slow phone may need as long for its microphone alone.
 */
let askedBefore = false
async function microphone() {
  askedBefore ||= await mayListen()
  const asking = performance.now()
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true })
  const wasAsked = !askedBefore && performance.now() - asking > 1000
  askedBefore = true
  if (!wasAsked) return stream
  stream.getTracks().forEach((track) => track.stop())
  return 'asked'
}

/** Starts to record. Nothing: the user had to be asked first, or refused, and knows what to do. */
export async function startRecording(): Promise<Recording | undefined> {
  const stream = canRecord() ? await microphone().catch(() => undefined) : undefined
  if (!stream) return void toast('无法使用麦克风，请允许访问后再试')
  if (stream === 'asked') return void toast('可以使用麦克风了，请重新录音')
  // Every phone plays this format, so a browser that can write it does.
  const mimeType = 'audio/mp4;codecs=mp4a.40.2'
  const recorder = new MediaRecorder(
    stream,
    MediaRecorder.isTypeSupported(mimeType) ? { mimeType } : {},
  )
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
      // Only now is it sure in which form it was written, whatever was asked for.
      const sound = await playable(new Blob(parts, { type: recorder.mimeType }))
      return { src: URL.createObjectURL(sound), seconds }
    },
    cancel: end,
  }
}

/** Every phone plays MP3 and AAC; Opus, in whatever file, older iPhones don't. */
async function playable(sound: Blob): Promise<Blob> {
  const [type = ''] = sound.type.split(';')
  if (/^audio\/(mpeg|mp3|mp4|aac|x-m4a)$/.test(type) && !/opus/i.test(sound.type))
    return new Blob([sound], { type })
  try {
    const decoder = new OfflineAudioContext(1, 1, 16_000)
    const decoded = await decoder.decodeAudioData(await sound.arrayBuffer())
    return new Blob(await mp3Of(decoded.getChannelData(0)), { type: 'audio/mpeg' })
  } catch {
    // Most phones play it as it is.
    return new Blob([sound], { type })
  }
}

async function mp3Of(samples: Float32Array): Promise<BlobPart[]> {
  const { default: Encoder } = await import('./mp3Worker?worker')
  const worker = new Encoder()
  try {
    return await new Promise((resolve, reject) => {
      worker.onmessage = ({ data }) => resolve(data)
      worker.onerror = reject
      worker.postMessage(samples)
    })
  } finally {
    worker.terminate()
  }
}

/** Opens the phone's own recorder, or lets the user choose a sound file. */
export async function pickSound(): Promise<Sound | undefined> {
  const [file] = await pickFiles({ accept: 'audio/*', capture: true })
  if (!file) return
  const src = URL.createObjectURL(await playable(file))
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

function stopSound() {
  const last = playing
  playing = undefined
  last?.player.pause()
  last?.end()
}
