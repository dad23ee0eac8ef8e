const amountOf = (typed: string) =>
  typed
    .normalize('NFKC')
    .replaceAll('。', '.')
    .replace(/[^\d.]/g, '')
    // A second point is a slip of the thumb.
    .replaceAll('.', (point, at: number, whole: string) => (whole.indexOf('.') === at ? point : ''))

/** Keeps out of an amount's field what can't be part of one, however it was typed. */
function clean({ target: field, isComposing }: Event & { isComposing?: boolean }) {
  if (!(field instanceof HTMLInputElement) || field.inputMode !== 'decimal' || isComposing) return
  const text = amountOf(field.value)
  if (text === field.value) return
  const caret = amountOf(field.value.slice(0, field.selectionStart ?? undefined)).length
  field.value = text
  field.setSelectionRange(caret, caret)
}

/** Before any screen hears of it, so that none has to care. */
export function keepAmountsClean() {
  for (const typed of ['input', 'compositionend']) addEventListener(typed, clean, { capture: true })
}
