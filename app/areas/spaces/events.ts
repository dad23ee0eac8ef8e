import '@/shell/events'

declare module '@/shell/events' {
  interface AppEvents {
    /** Goods came into a space, or left it. */
    spaceChanged: void
  }
}
