declare module '@/shell/events' {
  interface AppEvents {
    /** The levels of lower stores, or of customers, were changed. */
    updateLowerSetting: void
    updateNewCustomerSetting: void
    /** A store came below the company. */
    addLower: void
    addstaff: void
    /** Somebody of the staff was closed or opened. */
    changeStaff: void
    deleteStaff: void
  }
}

export const levelEvents = {
  stores: 'updateLowerSetting',
  customers: 'updateNewCustomerSetting',
} as const
