/*
 * Manages a seller's freight rules: lists them, adds one for a chosen set of provinces, edits and
 * deletes. Two readings feed it, the rules and the grouped provinces, and the screen is ready only
 * when both have arrived. The form is kept in drafts for the provinces, the kind and the numbers.
 * Adding or removing rereads the rules, whereas an edit just sends the row's values.
 */
import { computed, onMounted, reactive } from 'vue'
import type { FreightTemplate } from '@contract/families/freightTemplateApi'
import { freightKinds, type FreightCode } from '@contract/rules/freight'
import { askDeletion, toast } from '@/shell/feedback'
import { lacks } from '@/shell/gap'
import { useDraft } from '@/shell/screen'
import { useReading } from '@/server/reading'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'

const numbers = ['firstNum', 'firstFreight', 'continuousNum', 'continuousFreight'] as const
type RuleNumbers = Record<(typeof numbers)[number], string>
const filled = (text: string): RuleNumbers => ({
  firstNum: text,
  firstFreight: text,
  continuousNum: text,
  continuousFreight: text,
})

/** A seller's prices for sending goods, by groups of provinces. */
export function useFreightRules(added: () => unknown) {
  const rules = useReading(() => request.get('/api/freightTemplateApi/doGetFreightTemplateList'))
  const groups = useReading(() => request.get('/api/freightTemplateApi/doGetProvince'))
  const start = () => Promise.all([rules.load(), groups.load()])
  onMounted(start)

  const provinces = useDraft<string[]>('provinces', [])
  const chosen = computed(() => new Set(provinces.value))
  const type = useDraft<FreightCode>('type', freightKinds.byWeight)
  // One set of numbers for each freight code, so switching the kind doesn't lose what was typed
  // for the other. A new draft starts with "1" in all four fields.
  const typed = useDraft('typed', { 1: filled('1'), 2: filled('1') })

  function toggle(id: string) {
    const others = provinces.value.filter((one) => one !== id)
    // With ['a', 'b'] chosen, toggling 'a' leaves ['b'], and toggling it again gives ['b', 'a']. A
    // new array is assigned each time.
    provinces.value = chosen.value.has(id) ? others : [...others, id]
  }

  function chooseAll(on: boolean) {
    // Needs the province groups to be loaded, as the `!` asserts. The groups are flattened into
    // one list of ids.
    const all = groups.data.value!.list.flatMap(({ list }) => list.map(({ id }) => id))
    provinces.value = on ? all : []
  }

  const add = useSubmitOnce(async () => {
    // Only the numbers of the selected kind are checked and sent.
    const rule = typed.value[type.value]
    if (lacks('freightRule', { provinceIds: provinces.value, ...rule })) return
    const reply = await request.post('/api/freightTemplateApi/addFreightTemplate', {
      type: type.value,
      ...rule,
      provinceIds: provinces.value,
    })
    if (!succeeded(reply)) return
    toast('设置成功')
    provinces.value = []
    // After a success the fields become empty rather than "1", for both kinds.
    typed.value = { 1: filled(''), 2: filled('') }
    await rules.load()
    // Runs after the rules were read again, so the caller finds the new rule in the list.
    added()
  })

  /** Changes go one after the other, so that the last one typed stays. */
  let changes = Promise.resolve()
  // Each save is chained to the one before: if a row is edited twice quickly, the second request
  // waits for the first reply and can't be overtaken by it.
  const change = (rule: FreightTemplate) => (changes = changes.then(() => save(rule)))
  async function save({ id, type: kind, ...row }: FreightTemplate) {
    // Picks the four numbers, so that other fields of the row, such as its province, aren't sent.
    const { firstNum, firstFreight, continuousNum, continuousFreight } = row
    const reply = await request.post('/api/freightTemplateApi/updateFreightTemplate', {
      id,
      type: kind as FreightCode,
      firstNum,
      firstFreight,
      continuousNum,
      continuousFreight,
    })
    if (succeeded(reply)) toast('修改成功')
  }

  async function remove({ id, province }: FreightTemplate) {
    if (!(await askDeletion(`是否确定删除${province}的邮费`))) return
    const reply = await request.post('/api/freightTemplateApi/deleteFreightTemplate', { id })
    if (!succeeded(reply)) return
    toast('删除成功')
    await rules.load()
  }

  return reactive({
    ready: computed(() => Boolean(rules.data.value && groups.data.value)),
    failed: computed(() => rules.failed.value || groups.failed.value),
    rules: computed(() => rules.data.value?.list ?? []),
    groups: computed(() => groups.data.value?.list ?? []),
    chosen,
    type,
    typed,
    start,
    toggle,
    chooseAll,
    add,
    change,
    remove,
  })
}
