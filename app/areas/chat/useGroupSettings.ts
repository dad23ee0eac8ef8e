/*
 * Holds the state behind a settings screen: the group, its members, the text being edited and the
 * changes. Both readings are repeated whenever the screen is shown. A change goes through `apply`,
 * which sends it and then reads again, so the screen shows what the server kept and not what was
 * wished for. The group is held in words, and rules are turned back into codes just before they
 * are sent. `type`, `changeRule` and `leave` need the group to be loaded.
 */
import { computed, ref, useTemplateRef } from 'vue'
import { groupRules } from '@contract/rules/group'
import { readGroup, runningTrades, useMembers } from './reads'
import { chooseRule } from './rules'
import type TextDialog from '@/components/TextDialog.vue'
import { useReading } from '@/server/reading'
import { request, succeeded, type Reply } from '@/server/request'
import { ask, chooseAction, whileBusy } from '@/shell/feedback'
import { onShow, useScreen } from '@/shell/screen'

/** The texts of a group, each with its longest length. */
const longest = { teamName: 30, noteName: 30, description: 500, notice: 5000 }
type GroupText = keyof typeof longest

/** A group chat or a team with its members and the changes that they make. A refused change is read back. */
export function useGroupSettings(teamId: string) {
  const { data: members, load: readMembers } = useMembers(teamId)
  const { data: group, failed, load } = useReading((options) => readGroup(teamId, options))
  const readAll = () => Promise.all([readMembers(), load()])
  onShow(readAll)

  // Reads the group alone unless told otherwise; `write` passes `readAll` for a noteName, so the
  // members are read again too.
  async function apply(change: () => Promise<Reply<unknown>>, read: () => unknown = load) {
    const reply = await whileBusy(change)
    await read()
    return succeeded(reply)
  }
  const write = (field: GroupText, text: string) =>
    field === 'noteName'
      ? apply(
          () => request.post('/api/teamApi/updateTeamNoteName', { teamId, [field]: text }),
          readAll,
        )
      : apply(() => request.post('/api/teamApi/updateTeam', { teamId, [field]: text }))

  /** The text under edit; `<TextDialog ref="input" v-bind="writing" />` asks for it. */
  const typing = ref<GroupText>('teamName')
  const input = useTemplateRef<InstanceType<typeof TextDialog>>('input')
  // Follows `typing`: notice gives a limit of 5000 and `long` true, teamName gives 30 and false,
  // as 30 isn't above 30.
  const writing = computed(() => ({
    max: longest[typing.value],
    long: longest[typing.value] > 30,
    save: (text: string) => write(typing.value, text),
  }))
  function type(field: GroupText) {
    // Set before the dialog opens, so that its limit and its `save` belong to the field whose text
    // is put in.
    typing.value = field
    input.value!.open(group.value![field])
  }

  /** `openListed` leads to the members whom a rule names; a group chat names nobody. */
  async function changeRule(
    rule: 'publishPermission' | 'invitationPermission',
    openListed?: () => unknown,
  ) {
    if (group.value![rule] === 'listed') {
      const way = await chooseAction([
        { text: '修改类别', value: 'rule' },
        ...(openListed ? [{ text: '添加指定人', value: 'people' }] : []),
      ])
      if (way === 'people') openListed!()
      // Ends here both after `people` and when nothing was chosen; only `rule` goes on to the
      // choice below.
      if (way !== 'rule') return
    }
    const chosen = await chooseRule(Boolean(openListed))
    if (!chosen) return
    const wish = { teamId, [rule]: groupRules[chosen] }
    await apply(() => request.post('/api/teamApi/updateTeam', wish))
  }

  const { goBack } = useScreen()
  /** The owner's way out ends the group. Both lead past its room. */
  async function leave(question: string, title = '') {
    const isOwner = group.value!.identity === 'owner'
    // Asked for the owner only, whose leaving closes the group; for others the question stands
    // alone.
    const trades = isOwner ? await whileBusy(() => runningTrades(teamId)) : ''
    if (!(await ask(question + trades, { title }))) return
    const path = isOwner ? '/api/teamApi/closeTeam' : '/api/teamApi/exitTeam'
    const reply = await whileBusy(() => request.post(path, { teamId }))
    if (succeeded(reply)) goBack(2)
  }

  const pin = (isTop: boolean) =>
    apply(() => request.post('/api/teamApi/updateTeamTop', { teamId, isTop }))
  const sync = (isSync: boolean) =>
    apply(() => request.post('/api/teamApi/updateTeamSync', { teamId, isSync }))
  const muteAll = (gag: boolean) =>
    apply(() => request.post('/api/teamChatApi/updateTeamChatNoTalking', { teamId, gag }))

  const changes = { write, type, writing, changeRule, leave, pin, sync, muteAll }
  // `failed` and `load` belong to the reading of the group, not to that of the members.
  return { members, group, failed, load, ...changes }
}
