import '@/shell/events'

declare module '@/shell/events' {
  interface AppEvents {
    /** A bill was changed on a screen of its own. */
    changeOrder: void
    /** A payment was corrected. */
    changeAccount: void
    /** Couriers, salespeople or accounts of the own book are others now. */
    setSetting: void
    /** A customer was added to a company's book, or to the own one. */
    billAddCustomer: void
    billnewAddCustomer: void
  }
}
