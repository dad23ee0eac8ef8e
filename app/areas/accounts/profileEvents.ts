/** Fields of the own profile that have an editor. */
export type ProfileField = 'name' | 'autograph' | 'telephone' | 'wechatAccount' | 'phone'

declare module '@/shell/events' {
  interface AppEvents {
    /** An editor has changed a field of the own profile. */
    userInfo: { field: ProfileField; text: string }
  }
}
