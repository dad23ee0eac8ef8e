/*
 * Gives two billing back ends one interface, so that a screen can work with either through a
 * `BillBook`. Reads go out under the field names of the family and come back translated into
 * shared shapes; forms are first built in one shared shape and, for the company book, renamed just
 * before sending. The choices for the pickers are gathered from several requests at once, and one
 * that is refused costs only its own lists. The functions at the end take a book as their argument
 * and hold what both have in common, such as the question before a payment is noted twice.
 */
import type { SentTo } from '@contract/api'
import type { BillCustomer, BillProduct, StockColour } from '@contract/families/billRecords'
import { inTheirNames, type InOurNames } from '@contract/rules/dravikNames'
import { replyCodes } from '@contract/reply'
import { everywhere } from '@contract/rules/bill'
import { request, succeeded, type Reply } from '@/server/request'
import { translated } from '@/server/words'
import { ask, whileBusy } from '@/shell/feedback'
import { billColumns, customerColumns, recordColumns } from './columns'
import {
  freightSent,
  goodsSent,
  type BillForm,
  type Buyer,
  type CustomerForm,
  type RevenueForm,
} from './forms'
import { billDetailOf, revenueOf, type BillRead, type Revenue } from './reads'

/** The choices in the pickers of a book. */
export interface Offered {
  /**
   * The own book has names alone for its staff and fills `code` with an empty string.
   */
  staff: { name: string; code: string }[]
  couriers: string[]
  freightMethods: string[]
  /** `account` stands on the record, `bank` in the list. */
  accounts: { bank: string; account: string }[]
  paymentMethods: string[]
  expenseItems: string[]
  writers: string[]
  warehouses: { ckId: string; warehouseName: string }[]
  regions: string[]
  customerKinds: string[]
  levels: { name: string; key: string }[]
}
/**
 * A function rather than a constant, so that each caller gets fresh arrays and can change them
 * without touching another's.
 */
export const nothingOffered = (): Offered => ({
  staff: [],
  couriers: [],
  freightMethods: [],
  accounts: [],
  paymentMethods: [],
  expenseItems: [],
  writers: [],
  warehouses: [],
  regions: [],
  customerKinds: [],
  levels: [],
})

export interface ProductStock {
  product: BillProduct
  /** The first one is all of them together. */
  warehouses: { warehouseName: string; colorList: StockColour[] }[]
}

export interface BillsWish {
  buyId: string
  ckId: string
  startTime: string
  endTime: string
  queryKey: string
}

/**
 * The two books of bills. Common questions go to `/api/<family>/…`; here stand the differences: the
 * names of fields, the columns, and the choices.
 */
export interface BillBook {
  kind: 'own' | 'company'
  family: 'openOrderApi' | 'dravikApi'
  /** The path under which its screens lie. */
  folder: 'pages/shopMall/person/billnew' | 'pages/shopMall/person/bill'
  /** The code of the book on a shared card. */
  shareType: '1' | '2'
  customerAdded: 'billnewAddCustomer' | 'billAddCustomer'
  /**
   * Typed after the columns of the own book, which those of the company book must therefore fit as
   * well.
   */
  customerColumns: (typeof customerColumns)['own']
  billColumns: (typeof billColumns)['own']
  recordColumns: (typeof recordColumns)['own']
  /** Answers the choices that could be read. */
  readOffered(): Promise<Partial<Offered>>
  readProduct(id: string): Promise<Reply<ProductStock>>
  readBill(id: string, options?: { quiet?: boolean }): Promise<Reply<BillRead>>
  /** For the first time, or again. */
  saveBill(form: BillForm, again: boolean): Promise<Reply<unknown>>
  setDeliverable(id: string, state: boolean): Promise<Reply<unknown>>
  newRecord(buyer: Buyer): Promise<Reply<{ id: string; recordCode: string }>>
  readRecord(id: string): Promise<Reply<Revenue>>
  /** Unless it is `confirmed`, the server may ask first. */
  saveRecord(form: RevenueForm, confirmed: boolean): Promise<Reply<unknown>>
  saveCustomer(form: CustomerForm): Promise<Reply<unknown>>
}

type OwnBill = SentTo<'/api/openOrderApi/submitNewOrder'>
type TheirBill = SentTo<'/api/dravikApi/submitNewOrder'>
/**
 * The server's bill with its fields in our names, so that `billSent` can build both kinds in one
 * shape and the renaming waits until `saveBill`.
 */
type CompanyBill = InOurNames<TheirBill>
type TheirPayment = SentTo<'/api/dravikApi/updateRevenueRecords'>
/** With every field, so that none is forgotten. */
type SentBill = {
  order: Required<OwnBill['order'] & CompanyBill['order']>
} & Pick<CompanyBill, 'goods' | 'revenueRecord'>

/**
 * Builds the body for both books; `kind` matters just to the helpers for freight and goods. The
 * result is in our names, so the company book still has to pass it through `inTheirNames`.
 */
function billSent(kind: 'own' | 'company', form: BillForm): SentBill {
  // Three fields of the payment don't travel as they are: `createUserName` moves to the order,
  // while `bank` and `ourAccount` become one string. Bank "A" with account "12" is sent as "A 12";
  // with an empty bank the field stays empty, whatever the account says.
  const { bank, ourAccount, createUserName, ...paid } = form.payment
  return {
    order: {
      id: form.id,
      version: form.version,
      draftId: form.draftId,
      createTime: form.createTime,
      buyId: form.buyer.buyId,
      buyName: form.buyer.buyName,
      address: form.address,
      staffName: form.staffName,
      staffCode: form.staffCode,
      ckId: form.ckId,
      remark: form.remark,
      freightMethod: form.freightMethod,
      ...freightSent(kind, form),
      logisticsName: form.logisticsName,
      logisticsNumber: form.logisticsNumber,
      isDeliverGoods: form.isDeliverGoods,
      createUserName,
    },
    goods: goodsSent(kind, form),
    revenueRecord: {
      ...paid,
      ourAccount: bank && `${bank} ${ourAccount}`,
    },
  }
}
/**
 * The buyer shrinks to `buyId`, and `recordCode` is taken out so that it isn't sent along with the
 * rest of the form.
 */
const paymentSent = (
  { buyer, recordCode: _, ...form }: RevenueForm,
  confirmed: boolean,
): InOurNames<TheirPayment> => ({
  ...form,
  buyId: buyer.buyId,
  confirmed,
})

const quiet = { quiet: true }
/**
 * Turns a refused reply into undefined, which the optional chaining in `readOffered` then carries
 * through to the choices made from it.
 */
const dataOf = <T>(reply: Reply<T>): T | undefined => (succeeded(reply) ? reply.data : undefined)
/**
 * Leaves out the choices that are undefined, so that spreading the result over `nothingOffered()`
 * doesn't replace an empty list with undefined. An empty array is truthy and stays: it was read,
 * and there was nothing in it.
 */
const given = <T extends object>(offered: T) =>
  Object.fromEntries(Object.entries(offered).filter(([, value]) => value)) as Partial<Offered>

const ownBook: BillBook = {
  kind: 'own',
  family: 'openOrderApi',
  folder: 'pages/shopMall/person/billnew',
  shareType: '2',
  customerAdded: 'billnewAddCustomer',
  customerColumns: customerColumns.own,
  billColumns: billColumns.own,
  recordColumns: recordColumns.own,
  async readOffered() {
    // The names on the left follow the order of the requests; a new request needs its name at the
    // same position.
    const [setting, methods, provinces] = await Promise.all([
      request.get('/api/openOrderApi/doGetSellerSetting', {}, quiet).then(dataOf),
      request.get('/api/openOrderApi/doGetFreightMethod', {}, quiet).then(dataOf),
      request.get('/api/freightTemplateApi/doGetProvince', {}, quiet).then(dataOf),
    ])
    // One reply, the seller's setting, feeds staff, couriers and accounts, so these three are
    // missing together when it is refused. Regions are flattened from the lists within the
    // provinces: two provinces with 2 and 3 entries give 5 names.
    return given({
      staff: setting?.staffList.map((name) => ({
        name,
        code: '',
      })),
      couriers: setting?.logisticsNameList,
      accounts: setting?.paymentList.map(({ name }) => ({
        bank: name,
        account: name,
      })),
      freightMethods: methods?.freightMethodList.map(({ name }) => name),
      regions: provinces?.list.flatMap(({ list }) => list.map(({ name }) => name)),
    })
  },
  // The reply has one list of colours and no warehouses. It is wrapped as a single entry, which
  // keeps the rule of `ProductStock` that the first one stands for all of them.
  readProduct: async (productId) =>
    translated(
      await request.get('/api/openOrderApi/doGetProductDetail', { productId }),
      ({ product, colorList }) => ({
        product,
        warehouses: [
          {
            warehouseName: '多仓',
            colorList,
          },
        ],
      }),
    ),
  readBill: async (orderId, options) =>
    translated(
      await request.get('/api/openOrderApi/doGetOrderDetail', { orderId }, options),
      billDetailOf,
    ),
  // The body is the same both times; `again` merely picks the path.
  saveBill: (form, again) =>
    request.postJson(
      `/api/openOrderApi/${again ? 'updateOrder' : 'submitNewOrder'}`,
      billSent('own', form),
    ),
  setDeliverable: (id, state) =>
    request.post('/api/openOrderApi/updateOrderDeliverGoodsState', { id, state }),
  newRecord: ({ buyId, buyName }) =>
    request.post('/api/openOrderApi/doGetRevenueRecordsNumber', { buyId, buyName }),
  readRecord: async (id) =>
    translated(
      await request.get('/api/openOrderApi/doGetRevenueRecordsDetailById', { id }),
      revenueOf,
    ),
  saveRecord: (form, confirmed) =>
    request.post('/api/openOrderApi/updateRevenueRecords', paymentSent(form, confirmed)),
  // Picks its fields by name, so whatever else the form holds, such as `priceKey`, isn't sent.
  // Without an id the customer is new, and `version` and `draftId` are left out too.
  saveCustomer({ id, version, draftId, region, name, address, contactName, phone }) {
    const form = {
      region,
      name,
      address,
      contactName,
      phone,
    }
    return id
      ? request.post('/api/openOrderApi/updateCustomer', {
          id,
          version,
          draftId,
          ...form,
        })
      : request.post('/api/openOrderApi/addCustomer', form)
  },
}

const companyBook: BillBook = {
  kind: 'company',
  family: 'dravikApi',
  folder: 'pages/shopMall/person/bill',
  shareType: '1',
  customerAdded: 'billAddCustomer',
  customerColumns: customerColumns.company,
  billColumns: billColumns.company,
  recordColumns: recordColumns.company,
  async readOffered() {
    // Eight requests run side by side, matched to their names by position as in the own book.
    const [staff, writers, couriers, methods, payment, regions, levels, houses] = await Promise.all(
      [
        request.get('/api/dravikApi/getStaffList', {}, quiet).then(dataOf),
        request.get('/api/dravikApi/getSysUserList', {}, quiet).then(dataOf),
        request.get('/api/dravikApi/doGetLogisticsList', {}, quiet).then(dataOf),
        request.get('/api/dravikApi/doGetFreightMethod', {}, quiet).then(dataOf),
        request.get('/api/dravikApi/doGetPaymentMethod', {}, quiet).then(dataOf),
        request.get('/api/dravikApi/doGetCustomerAndRegion', {}, quiet).then(dataOf),
        request.get('/api/dravikApi/doGetPriceList', {}, quiet).then(dataOf),
        request.get('/api/dravikApi/getWarehouseList', {}, quiet).then(dataOf),
      ],
    )
    // `warehouses` is always present here, unlike the other choices: the entry for everywhere
    // comes first even when the list of houses couldn't be read. Two houses give three choices.
    return given({
      staff: staff?.staffList,
      writers: writers?.sysUserList,
      couriers: couriers?.logisticsList.map(({ name }) => name),
      freightMethods: methods?.freightMethodList.map(({ name }) => name),
      accounts: payment?.ourAccount.map(({ bank, bankAccount: account }) => ({
        bank,
        account,
      })),
      paymentMethods: payment?.paymentMethod,
      expenseItems: payment?.expenseItem,
      regions: regions?.regionList.map(({ typeName }) => typeName),
      customerKinds: regions?.typeList.map(({ typeName }) => typeName),
      levels: levels?.priceList,
      warehouses: [
        {
          ckId: everywhere,
          warehouseName: '多仓',
        },
        ...(houses?.warehouseList ?? []),
      ],
    })
  },
  readProduct: async (spxxId) =>
    translated(
      await request.get('/api/dravikApi/doGetProductDetail', { spxxId }),
      ({ product, warehouseList: warehouses }) => ({
        product,
        warehouses,
      }),
    ),
  readBill: async (xsId, options) =>
    translated(
      await request.get('/api/dravikApi/doGetOrderDetail', { xsId }, options),
      billDetailOf,
    ),
  // The key given to `inTheirNames` is the one under which this family knows a bill, as in
  // `readBill`; payments use `ssId` instead.
  saveBill: (form, again) =>
    request.postJson(
      `/api/dravikApi/${again ? 'updateOrder' : 'submitNewOrder'}`,
      inTheirNames<TheirBill>(billSent('company', form), 'xsId'),
    ),
  setDeliverable: (xsId, state) =>
    request.post('/api/dravikApi/updateOrderDeliverGoodsState', { xsId, state }),
  newRecord: ({ buyId: khId, buyName: name }) =>
    request.post('/api/dravikApi/doGetRevenueRecordsNumber', { khId, name }),
  readRecord: async (ssId) =>
    translated(
      await request.get('/api/dravikApi/doGetRevenueRecordsDetailById', { ssId }),
      revenueOf,
    ),
  saveRecord: (form, confirmed) =>
    request.post(
      '/api/dravikApi/updateRevenueRecords',
      inTheirNames<TheirPayment>(paymentSent(form, confirmed), 'ssId'),
    ),
  // Takes the id out of the form so that a new customer is sent without `khId`. Everything else
  // goes along in both cases, `version` and `draftId` included, which differs from the own book.
  saveCustomer({ id: khId, priceKey, ...rest }) {
    // The cast on `priceKey` just satisfies the type of the request; the value goes out as the
    // form holds it.
    const form = {
      ...rest,
      priceKey: priceKey as '1',
    }
    return khId
      ? request.post('/api/dravikApi/updateCustomer', {
          ...form,
          khId,
        })
      : request.post('/api/dravikApi/addCustomer', form)
  },
}

/**
 * The keys equal the `kind` of each book, so `books[book.kind]` leads back to the same book.
 */
export const books = { own: ownBook, company: companyBook }
export type BookKind = keyof typeof books

/** Notes a payment. Without a reply it was thought over: somebody else may have noted the same money. */
export async function saveRevenue(book: BillBook, form: RevenueForm) {
  // The first try is unconfirmed, so that the server has the chance to ask. Any other code, a
  // refusal too, is returned as it came, and the caller must still check for success.
  const reply = await whileBusy(() => book.saveRecord(form, false))
  if (reply.code !== replyCodes.asks) return reply
  // The server's own message is the question. Yes sends the same form again with `confirmed` set;
  // no answers undefined, which callers must tell apart from a refused reply.
  return (await ask(reply.msg)) ? whileBusy(() => book.saveRecord(form, true)) : undefined
}

/** One customer as they are now. */
export const readCustomer = async ({ family }: BillBook, id: string) => {
  // Looks up by id with an empty search text and takes the first hit. Undefined means either that
  // the request was refused or that nobody was found.
  const reply = await request.get(`/api/${family}/getCustomerList`, { queryKey: '', id })
  return succeeded(reply) ? (reply.data.customerList[0] as BillCustomer | undefined) : undefined
}

/** The first customers that match, for a field that is typed in. */
export const findCustomers = async ({ family }: BillBook, queryKey: string) => {
  // A single page of at most 50; further matches are reached by typing more.
  const page = { queryKey, offset: 1, limit: 50 }
  const reply = await request.get(`/api/${family}/getCustomerList`, page, quiet)
  // An empty array means that nobody matches, undefined that the search itself didn't succeed.
  return succeeded(reply) ? (reply.data.customerList as BillCustomer[]) : undefined
}
