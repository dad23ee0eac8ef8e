import { ref, type Ref } from 'vue'
import { askBeforeLoss, same } from '@/shell/changes'
import { toast, whileBusy } from '@/shell/feedback'
import { onBarButton, useDraft, useScreen } from '@/shell/screen'
import { useSubmitOnce } from '@/shell/submitOnce'
import { useReading } from './reading'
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
}

/** Settings that the bar's button saves, or `save`. `data` is what the server has of them. */
export function useSettingsForm<Kept, Form extends object>({
  read,
  formOf,
  faultOf,
  send,
  notice,
  done = '设置成功',
  leaves = false,
}: Settings<Kept, Form>) {
  const { closeScreen } = useScreen()
  const form = useDraft<Form | undefined>('settings', undefined)
  const kept = ref() as Ref<Form | undefined>
  const { data, failed, load } = useReading(read, {
    onRead(settings) {
      // Typed work stays, also from before a reload.
      if (!form.value || same(form.value, kept.value)) form.value = formOf(settings)
      kept.value = formOf(settings)
    },
  })
  const save = useSubmitOnce(async () => {
    const typed = form.value
    if (!typed) return
    const fault = faultOf(typed, kept.value)
    if (fault) return toast(fault)
    const reply = await whileBusy(() => send(typed), notice)
    if (!reply || !succeeded(reply)) return
    kept.value = JSON.parse(JSON.stringify(typed)) as Form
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
