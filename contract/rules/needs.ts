const parcel = '物流信息不全'
const rule = '请完善运费模板'

const merchantPapers = {
  businessLicense: '请上传营业执照',
  cardFront: '请上传身份证人像面',
  cardBack: '请上传身份证国徽面',
}
const merchantPhone = { phone: '请上输入手机号', code: '请上输入手机验证码' }
const billGoods = { goods: '请添加商品', total: '请添加货款', totalIsSound: '货款金额异常' }
const billHead = { orderCode: '请添加单号', name: '请添加客户', staffName: '请添加销售人' }
/** A typed address may not tell which of the shop's rules of freight holds there. */
const province = { province: '请在地址中写明省份或城市，或填写运费' }
const soundFreight = { freightIsSound: '运费金额异常' }
const revenue = {
  buyId: '请选择客户',
  orderCode: '请填写单号',
  recordCode: '请获取实收编号',
  ourAccount: '请选择收款账号',
  statementDate: '请填写日期',
}
const revenueSum = { amountCollected: '请添加金额', moneyRemark: '请添加摘要' }

/** What a form needs, in the order and the words in which it is asked for: by the app before it sends, by the server again. */
export const needs = {
  order: { receivingId: '请选择收货地址' },
  receiver: {
    name: '请输入收货人姓名',
    phone: '请输入手机号码',
    region: '请选择收货人地区',
    address: '请输入收货人详细地址',
  },
  otherAddress: { region: '请先选择新地址', address: '请选择详细地址' },
  priceApplication: {
    name: '请添加姓名',
    phone: '请添加手机号',
    isMobile: '电话格式有误',
    address: '请添加地区',
  },
  parcel: { logisticsCode: parcel, logisticsCompany: parcel, logisticsNumber: parcel },
  shipping: {
    logisticsNumber: '请填写快递单号',
    logisticsCompany: '请选择快递公司',
    freight: '请填写运费',
  },
  discounts: {
    oneDiscountA: '请填写折后价折扣',
    oneDiscountB: '请填写合伙人折扣',
    twoDiscountA: '请填写活动区折扣',
    twoDiscountB: '请填写活动区合伙人折扣',
  },
  refund: { reason: '请选择退款原因' },
  rejection: { examineRemark: '请输入驳回原因' },
  returnAddress: { returnTo: '请选择退回收货地址' },
  returnParcel: { logisticsCode: '请选择物流公司' },
  newPrice: { any: '必须填写价格或运费的其中一项' },
  freightRule: {
    provinceIds: '请选择城市',
    firstNum: rule,
    firstFreight: rule,
    continuousNum: rule,
    continuousFreight: rule,
  },
  store: {
    shopName: '请输入店铺名称',
    region: '请选择店铺地址',
    address: '请输入具体地址',
    contacts: '请输入联系人',
    phone: '请输入联系方式',
    /** Only one of its two forms asks for it. */
    wechat: '请输入微信号',
    image: '请上传门头照片,至少一张',
  },
  agent: {
    name: '请输入姓名',
    phone: '请输入手机号',
    region: '请选择省市区',
    address: '请输入详细地址',
    wechat: '请输入微信号',
    message: '请输入留言',
  },
  soleTrader: {
    ...merchantPapers,
    bankCarUserName: '请上输入持卡人姓名',
    bankCarNumber: '请上输入银行卡号',
    ...merchantPhone,
  },
  enterprise: {
    ...merchantPapers,
    accountName: '请输入开户名称',
    corporateAccount: '请输入银行账号',
    openBank: '请输入开户行',
    accountOpeningCertificate: '请上传开户证明',
    ...merchantPhone,
  },
  wechat: { any: '请填写微信号或上传微信二维码' },
  feedback: { content: '请先填写意见' },
  product: {
    content: '请输入内容',
    images: '请上传图片',
    colours: '请填写商品颜色',
    price: '价格不能为空或0',
  },
  /** The steps by which goods are described, each of which opens the next. */
  goodsSteps: { info: '请先添加商品信息', colours: '请先添加颜色选项', sizes: '请先添加尺码' },
  space: {
    cover: '请上传相册封面',
    name: '请设置相册名称',
    question: '请设置问题',
    answer: '请输入答案',
  },
  papers: {
    realName: '请添加真实姓名',
    businessLicense: '请上传营业执照',
    cardFront: '请上传身份证正面照片',
    cardBack: '请上传身份证反面照片',
    bankCar: '请上传银行卡',
    bankPhone: '请添加银行绑定手机号',
    userPhone: '请添加用户手机号',
  },
  staff: {
    staffName: '请先添加员工名称',
    phone: '请先添加员工手机',
    password: '请先添加员工密码',
    pay: '请先添加提成',
    proportion: '请先添加提成的百分比',
    rebate: '请先添加每件的提成价',
    department: '请先添加入职部门',
    dateEntry: '请先添加入职时间',
  },
  team: {
    head: '请上传团队头像',
    teamName: '请输入团队名称',
    description: '请输入团队简述',
  },
  recharge: { rechargePrice: '请输入储蓄金', givePrice: '请输入赠送金' },
  /** A coupon to be sent out, and several of them at once. */
  coupon: {
    coupAmount: '请添加优惠券金额',
    minCondition: '请添加满减金额',
    startTime: '请添加活动日期',
  },
  coupons: {
    num: '请补全发放数量',
    coupAmount: '请补全发放金额',
    startTime: '请补全活动时间',
    minCondition: '请补全满足条件的金额',
  },
  teamPackets: {
    total: '请输入总奖励金额',
    captainCouponNum: '请输入发起者奖励数量',
    captainCouponMoney: '请输入发起者单张金额',
    minCondition: '请输入满减条件',
    memberOneCouponMoney: '请输入参与者奖励金额1',
    memberTwoCouponMoney: '请输入参与者奖励金额2',
    memberThreeCouponMoney: '请输入参与者奖励金额3',
  },
  movedOffers: { list: '请选择需要移到首页的商品' },
  colour: { color: '颜色不能为空' },
  size: { size: '尺码不能为空' },
  sizeChart: { image: '请先上传图片' },
  ownBill: { ...billHead, ...province, ...soundFreight, ...billGoods },
  companyBill: {
    ...billHead,
    ckId: '请添加仓库',
    freightMethod: '请添加运费方式',
    ...province,
    freight: '请添加运费',
    ...soundFreight,
    logisticsName: '请添加快递公司',
    ...billGoods,
    paymentIsWhole: '实收录入数据填写不全',
  },
  ownRevenue: { ...revenue, ...revenueSum },
  companyRevenue: {
    ...revenue,
    expenseItem: '请选择款项',
    paymentMethod: '请选择方式',
    ...revenueSum,
    createUserName: '请添加录入人',
  },
  ownBillCustomer: {
    region: '请选择所属区域',
    name: '请填写客户名称',
    phoneIsSound: '手机号格式异常',
  },
  companyBillCustomer: {
    accountType: '请选择所属类别',
    region: '请选择所属区域',
    simplify: '请填写识别简称',
    name: '请填写客户名称',
    address: '请填写地址',
    contactName: '请填写联系人',
    phone: '请填写手机号',
    priceKey: '请选择应用价格',
    phoneIsSound: '手机号格式异常',
  },
  controlledStore: {
    shopName: '请输入店铺名称',
    name: '请输入姓名',
    phone: '请输入手机号',
    startTime: '请选择查询开始时间',
    endTime: '请选择查询结束时间',
    address: '请选择地址',
    rank: '请选择控货级别',
  },
  queryPerson: {
    provinces: '您还未选择省',
    name: '请输入姓名',
    phone: '请输入手机号',
    startTime: '请选择查询开始时间',
    endTime: '请选择查询结束时间',
    label: '请填写身份标签',
  },
} satisfies Record<string, Record<string, string>>

type Needs = typeof needs

type Filled<F extends keyof Needs> = { [Name in keyof Needs[F]]: unknown }

/** The first field that a form lacks, and the words that ask for it. Blanks count as nothing. */
export function firstGap<F extends keyof Needs>(form: F, filled: Filled<F>) {
  const gap = Object.entries(needs[form]).find(
    ([name]) => !String(filled[name as keyof Needs[F]] || '').trim(),
  )
  return gap && { field: gap[0], text: gap[1] }
}

/** The same in words alone; "" if the form is complete. */
export const missing = <F extends keyof Needs>(form: F, filled: Filled<F>) =>
  firstGap(form, filled)?.text ?? ''

/** The fields for which forms ask in these words. */
export const fieldsAskedFor = (words: string) =>
  Object.values<Record<string, string>>(needs).flatMap((form) =>
    Object.keys(form).filter((name) => form[name] === words),
  )
