import type { TeamPostSetting } from '@contract/families/teamApi'

declare module '@/shell/events' {
  interface AppEvents {
    /** Feeds the window with what can be done with a post of a team. */
    teamPopupData: TeamPostSetting
    /** That window has changed something … */
    refresh: void
    /** … or wants the post with this id to be forwarded. */
    teamEssayDetailsShare: string
    /** Goods on the square were published or changed, deleted, or given back. */
    editChangeProduct: void
    delChangeProduct: void
    cancelChangeProduct: void
  }
}
