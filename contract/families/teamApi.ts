import { id, me, optional, oneOf } from '../fields'
import { answers, get } from '../operation'

export interface Team {
  teamId: string
  teamName: string
  head: string
}
export interface TeamLabel {
  teamLabelId: string
  labelName: string
  /** "1" in use. */
  state: string
}

export const teamApi = {
  /** "2": those into which the user may put posts. */
  doGetMyTeamList: get({ userId: me, type: optional(oneOf('2')) }, answers<{ list: Team[] }>()),
  doGetTeamLabelList: get({ userId: me, teamId: id }, answers<{ list: TeamLabel[] }>()),
}
