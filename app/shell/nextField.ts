/** The keyboard's own key leads on, and from the last field away; fields in which it does something else say so, or stand in a form. */
export function leadOnByKey() {
  addEventListener('keydown', (event) => {
    const field = event.target as Element
    // While a word is being composed the key ends the word.
    if (event.key !== 'Enter' || event.isComposing || event.defaultPrevented) return
    if (!field.matches('[enterkeyhint="next"], input:not([enterkeyhint], form *)')) return
    event.preventDefault()
    const fields = [
      ...(field.closest('.screen') ?? document).querySelectorAll<HTMLInputElement>(
        ':is(input, textarea):not(:disabled, :read-only)',
      ),
    ]
    const next = fields[fields.indexOf(field as HTMLInputElement) + 1]
    if (next) next.focus()
    else (field as HTMLInputElement).blur()
  })
}
