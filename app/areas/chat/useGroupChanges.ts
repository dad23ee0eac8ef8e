/*
 * Changes the settings of a group chat whose details the caller has read and holds in `group`.
 * Most changes run through `then`, which sends the request, calls `read` whatever the reply was,
 * and answers whether it succeeded. The values here are codes as the server sends them, not the
 * words of `groupOf`. `write` and `setRule` need `group` to be loaded, since they send its present
 * values along.
 */
import type { Ref } from 'vue'
import type { TeamDetail, TeamRole } from '@contract/families/teamApi'
import { request, succeeded, type Reply } from '@/server/request'
import { ask, chooseAction, whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'

/** What members change in the settings of a group chat. A refused change is read back. */
export function useGroupChanges(
  teamId: string,
  group: Ref<TeamDetail | undefined>,
  read: () => Promise<unknown>,
) {
  const { goBack } = useScreen()
  // `read` is awaited before the answer, so a caller that hears true or false already has the
  // group as the server now holds it.
  async function then(change: () => Promise<Reply<unknown>>) {
    const reply = await whileBusy(change)
    await read()
    return succeeded(reply)
  }

  async function write(change: Partial<Pick<TeamDetail, 'teamName' | 'description' | 'notice'>>) {
    const { teamName, description, notice } = group.value!
    // `change` comes last and wins over what was read: a new notice goes out with the present
    // teamName and description.
    const texts = { teamName, description, notice, ...change }
    return then(() => request.post('/api/teamApi/updateTeam', { teamId, ...texts }))
  }

  /** Who may publish, or add members; the other rule stays as it was read. */
  function setRule(
    change: Partial<Pick<TeamDetail, 'publishPermission' | 'invitationPermission'>>,
  ) {
    const { publishPermission, invitationPermission } = group.value!
    const rules = { publishPermission, invitationPermission, ...change }
    return then(() => request.post('/api/teamApi/updateTeam', { teamId, ...rules }))
  }

  return {
    write,
    rename: (what: 'teamName' | 'noteName', text: string) =>
      what === 'teamName'
        ? write({ teamName: text })
        : then(() => request.post('/api/teamApi/updateTeamNoteName', { teamId, noteName: text })),
    setRule,
    sync: (isSync: boolean) =>
      then(() => request.post('/api/teamApi/updateTeamSync', { teamId, isSync })),
    pin: (isTop: boolean) =>
      then(() => request.post('/api/teamApi/updateTeamTop', { teamId, isTop })),
    muteAll: (gag: boolean) =>
      then(() => request.post('/api/teamChatApi/updateTeamChatNoTalking', { teamId, gag })),
    async chooseInviteRule() {
      if (
        group.value!.invitationPermission === 3 &&
        !(await chooseAction([{ text: '修改类别', value: true }]))
      )
        return
      // Somebody whose rule is 3 has first confirmed that the kind of rule is to change; 3 itself
      // isn't among these choices.
      const rule = await chooseAction([
        { text: '所有成员', value: 0 },
        { text: '仅团队长', value: 1 },
        { text: '团队长与助理', value: 2 },
      ])
      // Compared with undefined because 0 is a real choice, which a plain truth test would drop.
      if (rule !== undefined) await setRule({ invitationPermission: rule })
    },
    /** The owner's way out ends the group. Both lead past its room. */
    async leave(role?: TeamRole, question = '退出群聊后您将不再接收到群信息') {
      if (!(await ask(question))) return
      const path = role === '2' ? '/api/teamApi/closeTeam' : '/api/teamApi/exitTeam'
      const reply = await whileBusy(() => request.post(path, { teamId }))
      // After a refusal the user stays on the screen, and nothing is read again.
      if (succeeded(reply)) goBack(2)
    },
  }
}
