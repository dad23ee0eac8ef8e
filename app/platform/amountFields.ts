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

/** Codes, counts and card numbers are pasted in groups. */
const numberOf = (typed: string) => typed.normalize('NFKC').replace(/[\s,]/g, '')

/** Keeps out of an amount's field what can't be part of one, however it was typed. */
function clean({ target: field, isComposing }: Event & { isComposing?: boolean }) {
  if (!(field instanceof HTMLInputElement) || isComposing) return
  const tidy = { decimal: amountOf, numeric: numberOf }[field.inputMode]
  if (!tidy) return
  const text = tidy(field.value)
  if (text === field.value) return
  const caret = tidy(field.value.slice(0, field.selectionStart ?? undefined)).length
  field.value = text
  field.setSelectionRange(caret, caret)
}

/** Before any screen hears of it, so that none has to care. */
export function keepAmountsClean() {
  for (const typed of ['input', 'compositionend']) addEventListener(typed, clean, { capture: true })
}
