import { fieldsAskedFor, firstGap, type needs } from '@contract/rules/needs'
import { toast } from './feedback'

const fields = 'input:not([type="file"]), textarea'
const isShown = (row: Element) => !row.closest('[inert]') && row.getClientRects().length > 0

const isEmpty = (row: HTMLElement) =>
  [...row.querySelectorAll<HTMLInputElement>(fields)].some(({ value }) => !value.trim())

/** Says what is missing and leads there: into the field, or to the list that a row or its `data-opens` opens. */
function lead(text: string, row?: HTMLElement) {
  if (row) {
    row.scrollIntoView({ block: 'center' })
    row.classList.add('gap')
    for (const event of ['pointerdown', 'input'])
      document.addEventListener(event, () => row.classList.remove('gap'), { once: true })
    const list = row.matches('button') ? row : row.querySelector<HTMLElement>('[data-opens]')
    if (list) list.click()
    else (row.matches(fields) ? row : row.querySelector<HTMLElement>(fields))?.focus()
  }
  toast(text)
}

/** The empty field that these words ask for: by its placeholder, by its label, or as the only one. */
function fieldFor(text: string) {
  if (!/输入|填写|不能为空/.test(text)) return undefined
  const empty = [...document.querySelectorAll<HTMLInputElement>(fields)].filter(
    (field) => isShown(field) && field.type !== 'search' && !field.value.trim(),
  )
  const isAsked = ({ placeholder, ariaLabel, labels }: HTMLInputElement) => {
    const label = ariaLabel ?? labels?.[0]?.querySelector('.label')?.textContent?.replace('*', '')
    return placeholder.startsWith(text) || (label && text.endsWith(label))
  }
  const field = empty.find(isAsked) ?? (empty.length === 1 ? empty[0] : undefined)
  return field?.closest('label') ?? field
}

/**
 * Points at the row with this `data-field`; one that holds several fields has all their names. Without a
 * field it is the one for which `needs` asks in these words, or a text field that asks in them itself, and
 * where none is, they are said alone.
 */
export function pointOut(text: string, field?: string) {
  const names = field ? [field] : fieldsAskedFor(text)
  const selector = names.map((name) => `[data-field~="${name}"]`).join()
  const rows = selector ? [...document.querySelectorAll<HTMLElement>(selector)].filter(isShown) : []
  // The last ones stand in a sheet above the others.
  const layerOf = (row?: Element) => row?.closest('[role=dialog], .screen')
  const within = rows.filter((row) => layerOf(row) === layerOf(rows.at(-1)))
  lead(text, within.find(isEmpty) ?? within.at(-1) ?? fieldFor(text))
}

/** Points at the first field that is still empty, if any, in the words that stand in it or before it. */
export function pointOutEmpty(form: Element) {
  const all = [...form.querySelectorAll<HTMLInputElement>(fields)]
  const empty = all.find((field) => isShown(field) && !field.value.trim())
  if (!empty) return false
  const name = empty.labels?.[0]?.textContent ?? ''
  lead(empty.placeholder || `请输入${name.trim()}`, empty.closest('label') ?? empty)
  return true
}

/** Whether a form lacks something, in the order of its row in `needs`; the user is led there. */
export function lacks<F extends keyof typeof needs>(
  form: F,
  filled: { [Name in keyof (typeof needs)[F]]: unknown },
) {
  const gap = firstGap(form, filled)
  if (gap) pointOut(gap.text, gap.field)
  return gap !== undefined
}
