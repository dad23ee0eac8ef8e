import type { TeamPostSetting } from '@contract/families/teamApi'

declare module '@/shell/events' {
  interface AppEvents {
    /** Feeds the window with what can be done with a post of a team. */
    teamPopupData: TeamPostSetting
    /** That window has changed something of the post, or taken it out of the team … */
    refresh: { deleted?: string }
    /** … or wants the post with this id to be forwarded. */
    teamEssayDetailsShare: string
  }
}
