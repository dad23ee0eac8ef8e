export interface CourierPick {
  name: string
  code: string
}

declare module '@/shell/events' {
  interface AppEvents {
    /** The courier that was chosen on the courier list. */
    sendData: CourierPick
    /** An order was shipped: the seller's counts have changed. */
    sendoutgoods: void
    /** The goods money that an order lacked has been paid in. */
    rechargePayment: void
  }
}
