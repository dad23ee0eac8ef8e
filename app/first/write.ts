/*
 * Draws a part once into a string. `ssrRenderComponent` sorts what was given into props and
 * attributes, runs the part's `setup`, and lets the draw function that it returns push its text
 * piece by piece. The other functions are what such templates call on the way, for slots, lists,
 * classes, styles and attributes, and values pass through `ssrInterpolate` before they land in an
 * attribute.
 */
import type { Chosen, Part } from './vue'

/** Writes compiled templates as text: what `vue/server-renderer` does, without Vue behind it. */
type Push = (text: string) => void
type Slot = (props: object, push: Push, parent: Part, scope: string) => void
type Draw = (context: object, push: Push, part: Part, attributes: object) => void
type Values = Record<string, any>

const dashed = (name: string) => name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)
const camel = (name: string) => name.replace(/-(\w)/g, (_, letter) => letter.toUpperCase())

export function ssrRenderComponent(
  part: Part,
  given: Values | null,
  slots: Record<string, Slot> | null,
  parent?: Part,
) {
  const props: Values = {}
  // The parent's scope id goes along as an empty attribute, so that the parent's scoped styles
  // reach the root of this part.
  const attributes: Values = parent?.__scopeId ? { [parent.__scopeId]: '' } : {}
  // Names are compared in camel case, so `user-id` fills the prop `userId`; what the part doesn't
  // declare stays an attribute under its own name.
  for (const [name, value] of Object.entries(given ?? {}))
    if (!(camel(name) in (part.props ?? {}))) attributes[name] = value
    // A word without a value, as in `<Avatar square>`.
    else props[camel(name)] = (value === '' && part.props![camel(name)]?.type === Boolean) || value
  // Only undefined takes the default, null stays null. A default that is a function is called for
  // its value, and a Boolean without a default is false.
  for (const [name, rule] of Object.entries(part.props ?? {}))
    if (props[name] === undefined) {
      const { type, default: usual } = rule ?? {}
      props[name] =
        typeof usual === 'function' ? usual() : (usual ?? (type === Boolean ? false : undefined))
    }
  let text = ''
  const draw = part.setup(props, { emit() {}, expose() {} }) as Draw
  draw({ $slots: slots ?? {} }, (more) => (text += more), part, attributes)
  return text
}

export function ssrRenderSlot(
  slots: Record<string, Slot>,
  name: string,
  props: object,
  fallback: (() => void) | null,
  push: Push,
  parent: Part,
) {
  const slot = slots[name]
  if (slot) slot(props, push, parent, '')
  else fallback?.()
}

export function ssrRenderList(source: number | any[], draw: (item: any, index: number) => void) {
  // A number counts from one, as `v-for` does: 3 gives 1, 2, 3, with indexes 0, 1, 2.
  const list = typeof source === 'number' ? Array.from({ length: source }, (_, n) => n + 1) : source
  list.forEach(draw)
}

const signs: Values = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }
/** Whatever people wrote stays text. */
export const ssrInterpolate = (value: unknown) =>
  String(value ?? '').replace(/[&<>"]/g, (sign) => signs[sign])

/**
 * Lists and records may be nested: `['a', { b: true, c: false }]` becomes "a b".
 */
function classes(value: unknown): string {
  if (Array.isArray(value)) return value.map(classes).filter(Boolean).join(' ')
  if (!value || typeof value !== 'object') return String(value || '')
  return Object.entries(value)
    .flatMap(([name, on]) => (on ? name : []))
    .join(' ')
}
export const ssrRenderClass = (value: unknown) => ssrInterpolate(classes(value))

/**
 * Each entry ends in a semicolon, so those of a list can simply be joined. A zero is written, null
 * and "" are left out.
 */
export const ssrRenderStyle = (value: unknown): string => {
  if (Array.isArray(value)) return value.map(ssrRenderStyle).join('')
  return Object.entries(value ?? {})
    .filter(([, one]) => one != null && one !== '')
    .map(([name, one]) => `${dashed(name)}:${ssrInterpolate(one)};`)
    .join('')
}
/**
 * An empty text counts as set, as in `<button disabled="">`.
 */
export const ssrIncludeBooleanAttr = (value: unknown) => Boolean(value) || value === ''
export const ssrRenderAttr = (name: string, value: unknown) =>
  value == null || value === false ? '' : ` ${name}="${ssrInterpolate(value)}"`

/**
 * `key`, refs and listeners such as `onClick` mean nothing in text and are left out.
 */
export function ssrRenderAttrs(attributes: Values) {
  let text = ''
  for (const [name, value] of Object.entries(attributes))
    if (name === 'class') text += ` class="${ssrRenderClass(value)}"`
    else if (name === 'style') text += ` style="${ssrRenderStyle(value)}"`
    else if (!/^(key$|ref$|ref_|on[A-Z])/.test(name)) text += ssrRenderAttr(name, value)
  return text
}

/** A part that is chosen by its place, as an icon in a row of them. */
export const ssrRenderVNode = (push: Push, { part, props }: Chosen, parent: Part) =>
  push(ssrRenderComponent(part, props, null, parent))
