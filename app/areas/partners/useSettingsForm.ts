import { ref, type Ref } from 'vue'
import { askBeforeLoss } from '@/shell/changes'
import { toast, whileBusy } from '@/shell/feedback'
import { onBarButton } from '@/shell/screen'
import { useSubmitOnce } from '@/shell/submitOnce'
import { useReading } from '@/server/reading'
import { succeeded, type Reply } from '@/server/request'

interface Settings<Kept, Form> {
  read(): Promise<Reply<Kept>>
  formOf(kept: Kept): Form
  /** What keeps it from being saved, in words; "" for nothing. */
  faultOf(form: Form): string
  send(form: Form): Promise<Reply<unknown>>
  /** Said once it is saved. */
  done?: string
}

/** Settings that the bar's button saves; the screen stays open. */
export function useSettingsForm<Kept, Form extends object>({
  read,
  formOf,
  faultOf,
  send,
  done = '设置成功',
}: Settings<Kept, Form>) {
  const form = ref() as Ref<Form | undefined>
  const kept = ref() as Ref<Form | undefined>
  const { failed, load } = useReading(read, {
    onRead(settings) {
      form.value = formOf(settings)
      kept.value = formOf(settings)
    },
  })
  const save = useSubmitOnce(async () => {
    const typed = form.value
    if (!typed) return
    const fault = faultOf(typed)
    if (fault) return toast(fault)
    if (!succeeded(await whileBusy(() => send(typed)))) return
    kept.value = { ...typed }
    toast(done)
  })
  onBarButton(() => save())
  askBeforeLoss(
    () => form.value,
    () => kept.value,
  )
  void load()
  return { form, failed, load }
}
