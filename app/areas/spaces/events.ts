import '@/shell/events'

declare module '@/shell/events' {
  interface AppEvents {
    /** Goods of the mall front were put into a space. */
    removeShop: void
  }
}
