const amountOf = (typed: string) =>
  typed
    .normalize('NFKC')
    .replaceAll('。', '.')
    // Commas part thousands. Any other one is a point: some phones' keys have no point.
    .replace(/,(?=\d{3}(?!\d))/g, '')
    .replaceAll(',', '.')
    .replace(/[^\d.]/g, '')
    // A second point is a slip of the thumb.
    .replaceAll('.', (point, at: number, whole: string) => (whole.indexOf('.') === at ? point : ''))

/** Codes, counts and phone numbers come in groups, with a unit or in full width. */
const numberOf = (typed: string) => typed.normalize('NFKC').replace(/[^\d.+-]/g, '')

const tidies: Record<string, typeof numberOf> = {
  decimal: amountOf,
  numeric: numberOf,
  tel: numberOf,
}
const tidyFor = (field: EventTarget | null) =>
  field instanceof HTMLInputElement ? tidies[field.inputMode] : undefined

/** Keeps out of a number's field what can't be part of one, however it was typed. */
function clean(event: Event) {
  const tidy = tidyFor(event.target)
  if (!tidy) return
  // Whoever speaks a number, or writes it by finger, has typed nothing yet.
  if ((event as InputEvent).isComposing) return event.stopPropagation()
  const field = event.target as HTMLInputElement
  const text = tidy(field.value)
  if (text === field.value) return
  const caret = tidy(field.value.slice(0, field.selectionStart ?? undefined)).length
  field.value = text
  field.setSelectionRange(caret, caret)
}

/** What was composed counts as typed once it stands there. */
function finish({ target }: Event) {
  if (tidyFor(target)) target!.dispatchEvent(new InputEvent('input', { bubbles: true }))
}

/** A field cuts what is too long, so blanks have to go before. */
function paste(event: ClipboardEvent) {
  const tidy = tidyFor(event.target)
  const text = event.clipboardData?.getData('text')
  if (!tidy || !text) return
  event.preventDefault()
  document.execCommand('insertText', false, tidy(text))
}

/** Before any screen hears of it, so that none has to care. */
export function keepNumbersClean() {
  addEventListener('input', clean, { capture: true })
  addEventListener('compositionend', finish)
  addEventListener('paste', paste, { capture: true })
}
