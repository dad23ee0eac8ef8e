import type {
  BillCustomer,
  BillDetail,
  BillProduct,
  RevenueRecord,
  StockColour,
} from '@contract/families/billRecords'
import { request, succeeded, type Reply } from '@/server/request'
import { billColumns, customerColumns, recordColumns } from './columns'
import type { BillForm, CustomerForm, RevenueForm } from './forms'
import { goodsOf, levelPrice } from './lines'

/** What the pickers of a book offer. */
export interface Offered {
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
 * The two books of bills. What they ask alike goes to `/api/<family>/…`; here stands what differs:
 * the names of fields, what is shown, and what must be filled in.
 */
export interface BillBook {
  kind: 'own' | 'company'
  family: 'openOrderApi' | 'dravikApi'
  /** Where its screens are. */
  folder: 'pages/shopMall/person/billnew' | 'pages/shopMall/person/bill'
  /** Of a shared card. */
  shareType: '1' | '2'
  customerAdded: 'billnewAddCustomer' | 'billAddCustomer'
  customerColumns: (typeof customerColumns)['own']
  billColumns: (typeof billColumns)['own']
  recordColumns: (typeof recordColumns)['own']
  /** Everything that was reached; what wasn't stays as it is. */
  readOffered(): Promise<Partial<Offered>>
  readProduct(id: string): Promise<Reply<ProductStock>>
  priceFor(product: BillProduct, priceKey: string): string
  readFreight(form: BillForm): Promise<Reply<{ freight: string }>>
  readBill(id: string): Promise<Reply<BillDetail>>
  /** For the first time, or again. */
  saveBill(form: BillForm, again: boolean): Promise<Reply<unknown>>
  setDeliverable(id: string, state: boolean): Promise<Reply<unknown>>
  newRecord(buyId: string): Promise<Reply<{ id: string; recordCode: string }>>
  readRecord(id: string): Promise<Reply<RevenueRecord>>
  saveRecord(form: RevenueForm): Promise<Reply<unknown>>
  saveCustomer(form: CustomerForm): Promise<Reply<unknown>>
}

const quiet = { quiet: true }
const headOf = ({ createTime, staffName, remark, freightMethod, logisticsName }: BillForm) => ({
  createTime,
  staffName,
  remark,
  freightMethod,
  logisticsName,
})
/** What came of several reads at once. */
const dataOf = <T>(reply: Reply<T>): T | undefined => (succeeded(reply) ? reply.data : undefined)
const mapped = <T, D>(reply: Reply<T>, data: (from: T) => D): Reply<D> =>
  (succeeded(reply) ? { ...reply, data: data(reply.data) } : reply) as Reply<D>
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
    const [setting, methods, provinces] = await Promise.all([
      request.get('/api/openOrderApi/doGetSellerSetting', {}, quiet).then(dataOf),
      request.get('/api/openOrderApi/doGetFreightMethod', {}, quiet).then(dataOf),
      request.get('/api/freightTemplateApi/doGetProvince', {}, quiet).then(dataOf),
    ])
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
  readProduct: async (productId) =>
    mapped(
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
  priceFor: ({ price }) => price,
  readFreight: ({ buyer: { buyId }, lines }) =>
    request.postJson(
      '/api/openOrderApi/doGetGoodsFreight',
      {
        buyId,
        list: goodsOf(lines),
      },
      quiet,
    ),
  readBill: (orderId) => request.get('/api/openOrderApi/doGetOrderDetail', { orderId }),
  saveBill(form, again) {
    const { id, buyer, freight, logisticsNumber, isDeliverGoods } = form
    const { buyId, buyName } = buyer
    const order = {
      ...headOf(form),
      id,
      buyId,
      buyName,
      freight,
      logisticsNumber,
      isDeliverGoods,
    }
    return request.postJson(`/api/openOrderApi/${again ? 'updateOrder' : 'submitNewOrder'}`, {
      order,
      goods: goodsOf(form.lines),
    })
  },
  setDeliverable: (id, state) =>
    request.post('/api/openOrderApi/updateOrderDeliverGoodsState', {
      id,
      state,
    }),
  newRecord: (buyId) => request.post('/api/openOrderApi/doGetRevenueRecordsNumber', { buyId }),
  readRecord: (id) => request.get('/api/openOrderApi/doGetRevenueRecordsDetailById', { id }),
  saveRecord: ({ id, orderCode, buyer, ourAccount, statementDate, ...form }) =>
    request.post('/api/openOrderApi/updateRevenueRecords', {
      id,
      orderCode,
      buyId: buyer.buyId,
      ourAccount,
      statementDate,
      amountCollected: form.amountCollected,
      moneyRemark: form.moneyRemark,
    }),
  saveCustomer({ id, region, name, address, contactName, phone }) {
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
          ckId: '50',
          warehouseName: '多仓',
        },
        ...(houses?.warehouseList ?? []),
      ],
    })
  },
  readProduct: async (spxxId) =>
    mapped(
      await request.get('/api/dravikApi/doGetProductDetail', { spxxId }),
      ({ product, warehouseList: warehouses }) => ({
        product,
        warehouses,
      }),
    ),
  priceFor: levelPrice,
  readFreight: ({ buyer, lines }) =>
    request.postJson(
      '/api/dravikApi/doGetGoodsFreight',
      {
        khId: buyer.buyId,
        list: goodsOf(lines).map(({ skuId: spbmId, num }) => ({
          spbmId,
          num,
        })),
      },
      quiet,
    ),
  readBill: (xsId) => request.get('/api/dravikApi/doGetOrderDetail', { xsId }),
  saveBill(form, again) {
    const { id: xsId, buyer, staffCode, ckId, freight, isDeliverGoods, payment } = form
    const { bank, ourAccount, createUserName, ...paid } = payment
    return request.postJson(`/api/dravikApi/${again ? 'updateOrder' : 'submitNewOrder'}`, {
      order: {
        ...headOf(form),
        xsId,
        khId: buyer.buyId,
        name: buyer.buyName,
        staffCode,
        ckId,
        freight,
        isDeliverGoods,
        createUserName,
      },
      goods: goodsOf(form.lines).map(({ skuId: spbmId, ...line }) => ({
        spbmId,
        ...line,
      })),
      revenueRecord: {
        ...paid,
        ourAccount: bank && `${bank} ${ourAccount}`,
      },
    })
  },
  setDeliverable: (xsId, state) =>
    request.post('/api/dravikApi/updateOrderDeliverGoodsState', {
      xsId,
      state,
    }),
  newRecord: (khId) => request.post('/api/dravikApi/doGetRevenueRecordsNumber', { khId }),
  readRecord: (ssId) => request.get('/api/dravikApi/doGetRevenueRecordsDetailById', { ssId }),
  saveRecord: ({ id: ssId, buyer, recordCode: _, ...form }) =>
    request.post('/api/dravikApi/updateRevenueRecords', {
      ...form,
      ssId,
      khId: buyer.buyId,
    }),
  saveCustomer({ id: khId, priceKey, ...rest }) {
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

export const books = { own: ownBook, company: companyBook }
export type BookKind = keyof typeof books

/** The first customers that match, for a field that is typed in. */
export const findCustomers = async ({ family }: BillBook, queryKey: string) => {
  const page = { queryKey, offset: 1, limit: 50 }
  const reply = await request.get(`/api/${family}/getCustomerList`, page, quiet)
  return succeeded(reply) ? (reply.data.customerList as BillCustomer[]) : undefined
}
