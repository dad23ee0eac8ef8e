import { shallowReactive, shallowRef } from 'vue'
import { leaveField } from './leaveField'
import { openLayer, topScreen, type Screen } from './stack'
import { somethingMoves } from './strayTap'

export interface Toast {
  text: string
  /** For how many milliseconds it can be read. */
  stays: number
  icon?: 'success' | 'fail'
  /** The one that it is about; on others it says nothing. */
  screen?: Screen
}
export interface Choice<V = unknown> {
  text: string
  value: V
  /** A second, quieter line. */
  hint?: string
  danger?: boolean
}
interface Dialog {
  kind: 'tell' | 'ask' | 'choose'
  title?: string
  text?: string
  ok?: string
  cancel?: string
  choices?: Choice[]
  answer: (value: unknown) => void
}

export const shownToast = shallowRef<Toast>()
/** Each waits for the one before it; none is lost. */
export const dialogs = shallowReactive<Dialog[]>([])
export const masks = shallowReactive<{ text: string; screen?: Screen }[]>([])

/** Said while a dialog is read; it would lie over the dialog's own words. */
let nextToast: (() => void) | undefined

/**
 * A line in the middle of the screen that goes by itself; a new one takes its place. What is said of
 * this screen alone goes with it (`here`), anything else stays over the next one.
 */
export function toast(
  text: string,
  { icon, duration, here }: { icon?: Toast['icon']; duration?: number; here?: boolean } = {},
) {
  if (dialogs.length) return void (nextToast = () => toast(text, { icon, duration, here }))
  const stays = duration ?? Math.min(4000, 1500 + text.length * 50)
  shownToast.value = { text, stays, icon, screen: here ? topScreen() : undefined }
}

/** What a line said isn't so any more. */
export function takeBack(text: string) {
  if (shownToast.value?.text === text) shownToast.value = undefined
}

/** What a back closes is the one that can be seen. */
function leaveDialog() {
  const { kind, answer } = dialogs[0]!
  answer(kind === 'ask' ? false : undefined)
}

function open<A>(dialog: Omit<Dialog, 'answer'>): Promise<A> {
  leaveField()
  return new Promise((resolve) => {
    const shown: Dialog = {
      ...dialog,
      answer(value) {
        if (!dialogs.includes(shown)) return
        dialogs.splice(dialogs.indexOf(shown), 1)
        isGone()
        resolve(value as A)
        if (dialogs.length) return
        nextToast?.()
        nextToast = undefined
      },
    }
    dialogs.push(shown)
    const isGone = openLayer(leaveDialog)
  })
}

let inPlace = { text: '', at: 0 }
/** A screen says this where its content would stand, and no dialog has to repeat it. */
export const saysInPlace = (text: string) => void (inPlace = { text, at: performance.now() })
export const saidInPlace = (text: string, since: number) =>
  inPlace.text === text && inPlace.at >= since

/** Says something and waits until it is confirmed. That answers nothing: it is no consent. */
export async function tell(
  text: string,
  { title, button }: { title?: string; button?: string } = {},
) {
  await open({ kind: 'tell', text, title, ok: button })
}

export const ask = (
  text: string,
  options: { title?: string; ok?: string; cancel?: string } = {},
): Promise<boolean> => open<boolean>({ kind: 'ask', text, ...options })

/** Whatever is called 删除 asks before it takes something away, and its button says so. */
export const askDeletion = (question = '确认删除', title?: string) =>
  ask(question, { title, ok: '删除' })

/** An action sheet; undefined when nothing was chosen. */
export const chooseAction = <const V>(
  choices: Choice<V>[],
  { title, cancel }: { title?: string; cancel?: string } = {},
) => open<V | undefined>({ kind: 'choose', choices, title, cancel })

/**
 * Covers the screen against further taps until the work has ended, however it ends. Long work may
 * `say` how far it is.
 */
export async function whileBusy<A>(
  work: (say: (text: string) => void) => Promise<A>,
  text = '加载中',
): Promise<A> {
  const mask = shallowReactive({ text, screen: topScreen() })
  masks.push(mask)
  try {
    return await work((said) => (mask.text = said))
  } finally {
    masks.splice(masks.indexOf(mask), 1)
    // The next step's button may stand where that of this one was.
    somethingMoves()
  }
}
