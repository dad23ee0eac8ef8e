import type { Ref } from 'vue'
import { useDraft } from '@/shell/screen'
import { same } from '@/shell/same'
import { merged, type Facts } from '@/server/merging'
import { tellOvertaken } from '@/server/overtaken'
import { countedBeside, type ProductDraft } from './draft'

interface Parts<Form, Media> {
  product: ProductDraft
  form: Form
  media: Media
}
interface Editor<Kept, Form, Media> {
  product: Ref<ProductDraft>
  form: Ref<Form>
  media: { load(media: Media): void; shown(): Media }
  read(): Promise<Kept | undefined>
  partsOf(kept: Kept, before: Form): Parts<Form, Media>
  factsOf(kept: Kept): Facts
  /** Whatever else follows from what was read. */
  onTake(kept: Kept): void
}

/** A category, a size or a colour is the same one in whatever order they stand. */
const nameInProduct = ({ id, size, type }: Record<string, unknown>) =>
  id ?? (size && `${type} ${size}`)

/** Fills the editor of goods that are there already, and takes over what others save of them meanwhile. */
export function useOthersWork<Kept extends object, Form, Media>({
  product,
  form,
  media,
  read,
  partsOf,
  factsOf,
  onTake,
}: Editor<Kept, Form, Media>) {
  /** The goods as they were read last. */
  const opened = useDraft<Kept | undefined>('opened', undefined)

  function take(kept: Kept) {
    const parts = partsOf(kept, form.value)
    product.value = parts.product
    form.value = parts.form
    media.load(parts.media)
    opened.value = kept
    onTake(kept)
  }

  /** After a refusal: what was typed here joins the goods as they are now, to be looked at and saved again. */
  async function takeOthers() {
    const before = opened.value!
    const was = partsOf(before, form.value)
    const mine = { product: product.value, form: form.value, media: media.shown() }
    const now = await read()
    if (!now) return
    take(now)
    const stock = countedBeside(mine.product.stock, product.value.stock)
    product.value = merged(was.product, { ...mine.product, stock }, product.value, nameInProduct)
    form.value = merged(was.form, mine.form, form.value)
    if (!same(mine.media, was.media)) media.load(mine.media)
    await tellOvertaken(factsOf(before), factsOf(now))
  }
  return { take, takeOthers }
}
