/**
 * The little of `vue` that the parts of the first look need to be drawn once: nothing changes while
 * they stand, so a value is a value, and nobody watches.
 */
export interface Part {
  props?: Record<string, { type?: unknown; default?: unknown } | null>
  __scopeId?: string
  setup: (props: object, context: object) => unknown
}

export interface Chosen {
  part: Part
  props: Record<string, unknown> | null
}

export const defineComponent = <P extends Part>(part: P) => part
export const ref = <T>(value: T) => ({ value })
export const shallowRef = ref
export const computed = <T>(read: () => T) => ({
  get value() {
    return read()
  },
})
export const unref = (value: any) =>
  value && typeof value === 'object' && 'value' in value ? value.value : value
export const useModel = (props: Record<string, unknown>, name: string) => ({ value: props[name] })
export const mergeModels = (one: object, other: object) => ({ ...one, ...other })
export const useTemplateRef = () => ({ value: undefined })
export const withCtx = <F>(slot: F) => slot

export const resolveDynamicComponent = (part: Part) => part
export const createVNode = (part: Part, props: Chosen['props']): Chosen => ({ part, props })

const nothing = () => {}
export {
  nothing as onBeforeUnmount,
  nothing as onMounted,
  nothing as onScopeDispose,
  nothing as watch,
  nothing as watchPostEffect,
}
/** Compiled parts note their names here. */
export const useSSRContext = () => ({})
// Compiled templates name these for a page that goes on living, which this one doesn't.
export {
  nothing as createBlock,
  nothing as createCommentVNode,
  nothing as createTextVNode,
  nothing as Fragment,
  nothing as openBlock,
  nothing as renderList,
  nothing as renderSlot,
}

export const mergeProps = (...all: (Record<string, unknown> | undefined)[]) => {
  const merged: Record<string, unknown> = {}
  for (const props of all)
    for (const [name, value] of Object.entries(props ?? {}))
      merged[name] = name === 'class' || name === 'style' ? [merged[name], value] : value
  return merged
}
