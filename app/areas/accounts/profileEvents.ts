/** Fields of the own profile as the event `userInfo` numbers them. */
export const profileFields = {
  1: 'name',
  2: 'autograph',
  3: 'telephone',
  4: 'wechatAccount',
  5: 'phone',
} as const

declare module '@/shell/events' {
  interface AppEvents {
    /** An editor has changed a field of the own profile. */
    userInfo: { type: string; text: string }
  }
}
