import { toast } from '@/shell/feedback'

let leaveLast: (() => void) | undefined
let openedAt = -Infinity

/**
 * Lets the user choose files. Must be called while a tap is being handled, or the browser opens
 * nothing. No files: the user left the chooser.
 */
export function pickFiles(options: {
  accept: string
  count?: number
  /** Opens the camera or the recorder at once, on phones that have one. */
  capture?: boolean
}): Promise<File[]> {
  const { accept, count = 1, capture = false } = options
  // A second tap comes before the phone shows its chooser, and what is chosen there is the first one's.
  if (leaveLast && performance.now() - openedAt < 1000) return Promise.resolve([])
  openedAt = performance.now()
  leaveLast?.()
  return new Promise((resolve) => {
    const input = document.createElement('input')
    input.type = 'file'
    input.accept = accept
    input.multiple = count > 1 && !capture
    if (capture) input.setAttribute('capture', 'environment')
    input.style.display = 'none'
    const finish = (files: File[]) => {
      leaveLast = undefined
      input.remove()
      resolve(files)
    }
    // Older browsers don't tell that the chooser was left; then the next choice ends this one.
    leaveLast = () => finish([])
    input.addEventListener('cancel', () => finish([]))
    input.addEventListener('change', () => {
      const files = [...(input.files ?? [])]
      // The browser's chooser knows no limit.
      if (files.length > count) toast(`最多还能选${count}个，已取前${count}个`)
      finish(files.slice(0, count))
    })
    document.body.append(input)
    input.click()
  })
}
