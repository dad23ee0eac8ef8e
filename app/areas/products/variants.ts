import { computed, ref, shallowRef } from 'vue'
import type { SizeKind } from '@contract/rules/sizeKinds'

/** A pack may bear the name of a single size. */
interface Size {
  size: string
  sizeType?: SizeKind
}
/** A colour of a product or a post, with its sizes. */
interface Colour<S extends Size> {
  color: string
  sizes: S[]
}

/**
 * A colour and a size, chosen one after the other. The size stays where the new colour has it to give, and
 * is back when one returns from a colour that hasn't.
 */
export function useVariants<S extends Size>(
  colours: () => Colour<S>[],
  canTake: (size: S) => boolean = () => true,
) {
  const color = ref('')
  const wanted = shallowRef<S>()

  const hasAny = ({ sizes }: Colour<S>) => sizes.some(canTake)
  const sizes = computed(() => colours().find((one) => one.color === color.value)?.sizes ?? [])
  const size = computed(() =>
    sizes.value.find(
      (one) =>
        one.size === wanted.value?.size && one.sizeType === wanted.value.sizeType && canTake(one),
    ),
  )

  return {
    color,
    wanted,
    sizes,
    size,
    /** What is told of: the chosen size, else the one chosen before or that with which the colour begins. */
    told: computed(() => size.value ?? wanted.value ?? sizes.value[0]),
    hasAny,
    /** The `VariantChip` of a colour. */
    colourChip: (one: Colour<S>) => ({
      name: one.color,
      chosen: one.color === color.value,
      soldOut: !hasAny(one),
      disabled: !hasAny(one),
      onClick: () => (color.value = one.color),
    }),
    /** The `VariantChip` of one of its sizes. */
    sizeChip: (one: S) => ({
      name: one.size,
      chosen: one === size.value,
      soldOut: !canTake(one),
      disabled: !canTake(one),
      onClick: () => (wanted.value = one),
    }),
    /** The first colour that has anything, and its first size where that is asked for. */
    begin({ withSize }: { withSize: boolean }) {
      const first = colours().find(hasAny) ?? colours()[0]
      color.value = first?.color ?? ''
      wanted.value = withSize ? first?.sizes[0] : undefined
    },
  }
}
