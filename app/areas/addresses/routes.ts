import type { ReceivingAddress } from '@contract/families/userInfoApi'
import { addressKinds } from '@contract/rules/address'
import { answers, maybe, text, word, type RouteRow } from '@/shell/rows'

/** Without an id a new address is written. */
const edited = { id: maybe(text), type: maybe(word(addressKinds)) }

export const addressesRoutes = {
  'pages/shopMall/person/address/index': {
    screen: () => import('./screens/MallAddresses.vue'),
    answers: answers<ReceivingAddress>(),
    title: '地址管理',
  },
  'pages/shopMall/person/address/add': {
    screen: () => import('./AddressForm.vue'),
    query: edited,
    title: '收货地址',
    buttons: [{ text: '保存地址', finishes: true }],
  },
  'pages/shopMall/person/address/addressEdit': {
    screen: () => import('./AddressForm.vue'),
    query: edited,
    title: '编辑地址',
    shape: 'form',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/my/address/address': {
    screen: () => import('./screens/ReceivingAddresses.vue'),
    query: { type: maybe(word({ pick: 1 })) },
    answers: answers<ReceivingAddress>(),
    title: '收货地址',
    buttons: [{ text: '新增地址' }],
  },
  'pages/my/address/addressOther': {
    screen: () => import('./screens/SendingAddresses.vue'),
    query: { type: maybe(word({ pickCustomer: 3 })) },
    answers: answers<ReceivingAddress>(),
    title: '发货地址',
    buttons: [{ text: '添加地址' }],
  },
  'pages/my/address/addressEdit': {
    screen: () => import('./AddressForm.vue'),
    query: edited,
    title: '编辑地址',
    shape: 'form',
    buttons: [{ text: '保存', finishes: true }],
  },
} satisfies Record<string, RouteRow>
