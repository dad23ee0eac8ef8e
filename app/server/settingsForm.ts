import { askBeforeLoss } from '@/shell/changes'
import { toast, whileBusy } from '@/shell/feedback'
import { pointOut } from '@/shell/gap'
import { onBarButton, useDraft, useScreen } from '@/shell/screen'
import { same } from '@/shell/same'
import { useSubmitOnce } from '@/shell/submitOnce'
import { merged, type Facts, type NameOf } from './merging'
import { isOvertaken, tellOvertaken } from './overtaken'
import { useReading, whenRead } from './reading'
import { succeeded, type Reply } from './request'

interface Settings<Kept, Form> {
  read(): Promise<Reply<Kept>>
  formOf(kept: Kept): Form
  /** The fault that keeps the form from being saved, in words; "" for none. */
  faultOf(form: Form, kept?: Form): string
  /** Without a reply it was thought over, and nothing is saved. */
  send(form: Form): Promise<Reply<unknown> | undefined>
  /** Stands there while it is sent. */
  notice?: string
  /** Said once it is saved. */
  done?: string
  /** Nothing is left to do here then: it closes, once that was read or at once. */
  leaves?: boolean | 'now'
  /** Where several people may have it open: its facts in words, to say what others have changed. */
  factsOf?(form: Form): Facts
  /** By which rows in its lists are the same ones; see `merged`. */
  nameOf?: NameOf
  /** Brings in what others have saved, where that takes more than the names of rows. */
  join?(before: Form, mine: Form, theirs: Form): Form
}

/** The form shares nothing with what was read, in whatever depth something is typed. */
const copyOf = <Form>(form: Form) => JSON.parse(JSON.stringify(form)) as Form

/** Settings that the bar's button saves, or `save`. `data` is what the server has of them. */
export function useSettingsForm<Kept, Form extends object>({
  read,
  formOf,
  faultOf,
  send,
  notice,
  done = '设置成功',
  leaves = false,
  factsOf = () => ({}),
  nameOf,
  join = (before, mine, theirs) => merged(before, mine, theirs, nameOf),
}: Settings<Kept, Form>) {
  const { closeScreen } = useScreen()
  const form = useDraft<Form | undefined>('settings', undefined)
  const kept = useDraft<Form | undefined>('kept', undefined)
  const { data, failed, load } = useReading(read, {
    onRead(settings) {
      const now = copyOf(formOf(settings))
      // Typed work stays, also from before a reload.
      const [typed, before] = [form.value, kept.value]
      form.value =
        typed && before && !same(typed, before) ? join(before, typed, copyOf(now)) : copyOf(now)
      kept.value = now
    },
  })
  async function takeOthers() {
    const before = kept.value!
    if (await load()) await tellOvertaken(factsOf(before), factsOf(kept.value!))
  }
  const save = useSubmitOnce(async () => {
    const typed = await whenRead(
      () => form.value,
      () => failed.value,
    )
    if (!typed) return
    const fault = faultOf(typed, kept.value)
    if (fault) return pointOut(fault)
    const reply = await whileBusy(() => send(typed), notice)
    if (!reply) return
    if (isOvertaken(reply)) return takeOthers()
    if (!succeeded(reply)) return
    kept.value = copyOf(typed)
    toast(done)
    if (leaves === 'now') closeScreen()
    else if (leaves) setTimeout(closeScreen, 1000)
    // The server may have written it in its own way.
    else void load()
    return Boolean(leaves)
  })
  onBarButton(() => save())
  askBeforeLoss(
    () => form.value,
    () => kept.value,
  )
  void load()
  /** Nothing is typed that the server hasn't. */
  const isSaved = () => same(form.value, kept.value)
  return { form, data, failed, load, save, isSaved }
}
