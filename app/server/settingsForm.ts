import { ref, type Ref } from 'vue'
import { askBeforeLoss } from '@/shell/changes'
import { toast, whileBusy } from '@/shell/feedback'
import { onBarButton, useDraft, useScreen } from '@/shell/screen'
import { useSubmitOnce } from '@/shell/submitOnce'
import { useReading } from './reading'
import { succeeded, type Reply } from './request'

interface Settings<Kept, Form> {
  read(): Promise<Reply<Kept>>
  formOf(kept: Kept): Form
  /** What keeps it from being saved, in words; "" for nothing. */
  faultOf(form: Form): string
  send(form: Form): Promise<Reply<unknown>>
  /** Said once it is saved. */
  done?: string
  /** Nothing is left to do here then. */
  leaves?: boolean
}

/** Settings that the bar's button saves, or `save`. */
export function useSettingsForm<Kept, Form extends object>({
  read,
  formOf,
  faultOf,
  send,
  done = '设置成功',
  leaves = false,
}: Settings<Kept, Form>) {
  const { closeScreen } = useScreen()
  const form = useDraft<Form | undefined>('settings', undefined)
  const kept = ref() as Ref<Form | undefined>
  const { failed, load } = useReading(read, {
    onRead(settings) {
      // What was typed before a reload stays.
      form.value ??= formOf(settings)
      kept.value = formOf(settings)
    },
  })
  const save = useSubmitOnce(async () => {
    const typed = form.value
    if (!typed) return
    const fault = faultOf(typed)
    if (fault) return toast(fault)
    if (!succeeded(await whileBusy(() => send(typed)))) return
    kept.value = JSON.parse(JSON.stringify(typed)) as Form
    toast(done)
    if (leaves) setTimeout(closeScreen, 1000)
    return leaves
  })
  onBarButton(() => save())
  askBeforeLoss(
    () => form.value,
    () => kept.value,
  )
  void load()
  return { form, failed, load, save }
}
