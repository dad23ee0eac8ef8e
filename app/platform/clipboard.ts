import { ask, toast } from '@/shell/feedback'

/** Puts text on the clipboard. False: the browser refused and the user didn't try again. */
export async function copyText(text: string): Promise<boolean> {
  if (copyOldWay(text)) return true
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch {
    // A browser wants a fresh tap when the text took a while to come.
    return (await ask(text, { title: '复制内容', ok: '复制' })) && copyOldWay(text)
  }
}

/** `icon`: the toast's mark, where one is wanted. */
export async function copyAndTell(text: string, icon?: 'success') {
  if (await copyText(text)) toast('复制成功', { icon })
}

/** The one way that also works on plain http. */
function copyOldWay(text: string) {
  const field = document.createElement('textarea')
  field.value = text
  field.readOnly = true
  field.style.cssText = 'position:fixed;top:0;left:0;opacity:0;font-size:16px'
  const focused = document.activeElement as HTMLElement | null
  document.body.append(field)
  field.select()
  field.setSelectionRange(0, text.length)
  let copied = text === ''
  try {
    copied = document.execCommand('copy') || copied
  } catch {
    // Not allowed now.
  }
  field.remove()
  focused?.focus({ preventScroll: true })
  return copied
}
