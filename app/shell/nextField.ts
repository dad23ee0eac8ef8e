/** `@keydown.enter="toNextField"`: the keyboard's own key leads on, and from the last field away. */
export function toNextField(event: KeyboardEvent) {
  const field = event.target as HTMLInputElement
  // While a word is being composed the key ends the word.
  if (event.isComposing) return
  const fields = [
    ...field
      .closest('.screen')!
      .querySelectorAll<HTMLInputElement>(':is(input, textarea):not(:disabled, :read-only)'),
  ]
  const next = fields[fields.indexOf(field) + 1]
  if (next) next.focus()
  else field.blur()
}
