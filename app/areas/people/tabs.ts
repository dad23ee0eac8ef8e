/** The screens to which the mall's tab bar leads, from left to right. */
export const mallTabs = [
  'pages/shopMall/index',
  'pages/shopMall/categroup/index',
  'pages/shopMall/shopCar/shopCar',
  'pages/shopMall/person/index',
] as const

export const albumTabs = [
  'pages/home/home',
  'pages/friend/friend',
  'pages/order/orderAdmin',
  'pages/my/my',
] as const
