import type { BilledBuyer } from '@contract/families/orderApi'
import { deliveryMethods, type DeliveryMethod } from '@contract/rules/albumOrder'
import type { BillBuyer } from './billBuyer'

export interface BillForm {
  deliveryMethod: DeliveryMethod
  freight: string
  remark: string
  /** The parcel bears a name of its own as its sender. */
  namesShipper: boolean
  shipperName: string
  shipperPhone: string
  /** The money is there already. */
  isPay: boolean
  /** The goods leave with the bill. */
  isDeliver: boolean
  logisticsCompany: string
  logisticsCode: string
  logisticsNumber: string
}

export const emptyBill = (): BillForm => ({
  deliveryMethod: 'courier',
  freight: '',
  remark: '',
  namesShipper: false,
  shipperName: '',
  shipperPhone: '',
  isPay: false,
  isDeliver: false,
  logisticsCompany: '',
  logisticsCode: '',
  logisticsNumber: '',
})

/**
 * A bill as the server takes it. Where its buyer has no address, that comes from the order of which it
 * is a copy.
 */
export function sentBill(form: BillForm, buyer: BillBuyer, copied?: BilledBuyer | null) {
  const { deliveryMethod, isPay, isDeliver, namesShipper: _, ...typed } = form
  const { logisticsCompany, logisticsCode, logisticsNumber, ...others } = typed
  return {
    ...others,
    deliveryMethod: deliveryMethods[deliveryMethod],
    isPay: isPay ? (1 as const) : (0 as const),
    isDeliver: isDeliver ? (1 as const) : (0 as const),
    logisticsCompany: isDeliver ? logisticsCompany : '',
    logisticsCode: isDeliver ? logisticsCode : '',
    logisticsNumber: isDeliver ? logisticsNumber : '',
    buyId: buyer.buyId,
    receivingId: buyer.id ?? copied?.receivingId,
    // The courier asks for a person, and not for an account.
    receivingName: (!buyer.allAddress && copied?.receivingName) || buyer.name,
    receivingPhone: buyer.phone ?? copied?.receivingPhone,
    receivingAddress: buyer.allAddress ?? copied?.receivingAddress,
  }
}
