/*
 * Holds the state of a screen where a seller sets freight rules: the saved rules, the groups of
 * provinces to choose from, and the draft of a new rule. Once mounted, start reads rules and
 * provinces together. add, change and remove write to the server; add and remove then read the
 * rules again, while change doesn't. It has to be called during a component's setup, because of
 * onMounted.
 */
import { computed, onMounted, reactive, ref } from 'vue'
import type { FreightTemplate, ProvinceGroup } from '@contract/families/freightTemplateApi'
import { ask, toast } from '@/shell/feedback'
import { useDraft } from '@/shell/screen'
import { store } from '@/store'
import { request, succeeded } from '@/utils/request'
import { useSubmitOnce } from '@/utils/submitOnce'

/**
 * The one list of the four fields: RuleNumbers takes its keys from it, and add walks it to find an
 * empty one.
 */
const numbers = ['firstNum', 'firstFreight', 'continuousNum', 'continuousFreight'] as const
export type RuleNumbers = Record<(typeof numbers)[number], string>
const filled = (text: string): RuleNumbers => ({
  firstNum: text,
  firstFreight: text,
  continuousNum: text,
  continuousFreight: text,
})

/** What a seller asks for sending goods, by groups of provinces. */
export function useFreightRules() {
  // Read once, at the call: a later change of user doesn't reach these requests.
  const userId = store.userInfo.userId
  const rules = ref<FreightTemplate[]>([])
  const groups = ref<ProvinceGroup[]>([])
  const provinces = useDraft<string[]>('provinces', [])
  const chosen = computed(() => new Set(provinces.value))
  const type = useDraft<'1' | '2'>('type', '2')
  // Each type has its own numbers, so switching between them loses nothing. Both begin with '1' in
  // every field, but are emptied after a rule was added.
  const typed = useDraft('typed', { 1: filled('1'), 2: filled('1') })

  const ready = ref(false)
  const failed = ref(false)

  async function load() {
    const reply = await request.get('/api/freightTemplateApi/doGetFreightTemplateList', { userId })
    if (succeeded(reply)) rules.value = reply.data.list
    return succeeded(reply)
  }
  async function loadProvinces() {
    const reply = await request.get('/api/freightTemplateApi/doGetProvince')
    if (succeeded(reply)) groups.value = reply.data.list
    return succeeded(reply)
  }
  async function start() {
    failed.value = false
    // Both reads must succeed: if one fails, ready stays false and failed is set. Calling start
    // again repeats both.
    ready.value = (await Promise.all([load(), loadProvinces()])).every(Boolean)
    failed.value = !ready.value
  }
  onMounted(start)

  function toggle(id: string) {
    const others = provinces.value.filter((one) => one !== id)
    // With ['a', 'b'] chosen, toggling 'b' leaves ['a'], and toggling 'c' gives ['a', 'b', 'c'].
    provinces.value = chosen.value.has(id) ? others : [...others, id]
  }

  const add = useSubmitOnce(async () => {
    const rule = typed.value[type.value]
    if (!chosen.value.size) return toast('请选择城市')
    // A typed 0 passes, because the text '0' is truthy; only an empty field stops the rule.
    if (numbers.some((name) => !rule[name])) return toast('请完善运费模板')
    const reply = await request.post('/api/freightTemplateApi/addFreightTemplate', {
      userId,
      type: type.value,
      ...rule,
      provinceIds: provinces.value,
    })
    if (!succeeded(reply)) return
    toast('设置成功')
    provinces.value = []
    typed.value = { 1: filled(''), 2: filled('') }
    await load()
  })

  /** One after the other, so that what was typed last is what stays. */
  let changes = Promise.resolve()
  // A rule edited to 5 and then to 6 is sent in that order, so the 5 can't arrive last. The fields
  // are read when the turn of a save comes, not when change is called.
  const change = (rule: FreightTemplate) => (changes = changes.then(() => save(rule)))
  async function save({ id, type, ...row }: FreightTemplate) {
    const { firstNum, firstFreight, continuousNum, continuousFreight } = row
    const reply = await request.post('/api/freightTemplateApi/updateFreightTemplate', {
      userId,
      id,
      type: type as '1' | '2',
      firstNum,
      firstFreight,
      continuousNum,
      continuousFreight,
    })
    if (succeeded(reply)) toast('修改成功')
  }

  async function remove({ id, province }: FreightTemplate) {
    if (!(await ask('', { title: `是否确定删除${province}的邮费` }))) return
    const reply = await request.post('/api/freightTemplateApi/deleteFreightTemplate', {
      userId,
      id,
    })
    if (!succeeded(reply)) return
    toast('删除成功')
    await load()
  }

  const shown = { ready, failed, rules, groups, chosen, type, typed }
  // reactive unwraps the refs, so callers read rules without .value. Destructuring the result
  // would cut its values off from later changes.
  return reactive({ ...shown, start, toggle, add, change, remove })
}
