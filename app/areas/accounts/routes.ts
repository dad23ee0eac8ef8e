import type { RouteRow } from '@/shell/routeTypes'

export const accountsRoutes = {
  'pages/shopMall/person/feedback': {
    screen: () => import('./screens/Feedback.vue'),
    title: '意见反馈',
  },
  'pages/shopMall/person/userList': {
    screen: () => import('./screens/SavedAccounts.vue'),
    title: '切换账号',
  },
  'pages/shopMall/person/certificate': { title: '开店资质证照', buttons: [{ text: '修改' }] },
  'pages/shopMall/person/account': {
    screen: () => import('./screens/AccountSafety.vue'),
    title: '账号安全',
  },
  'pages/shopMall/person/changphone': {
    screen: () => import('./screens/PhoneChange.vue'),
    title: '更换手机号',
  },
  'pages/shopMall/person/changeiden': { title: '切换身份' },
  'pages/shopMall/person/changepay': {
    screen: () => import('./screens/PayPasswordChange.vue'),
    title: '修改支付密码',
  },
  'pages/shopMall/person/changepasswd': {
    screen: () => import('./screens/PasswordChange.vue'),
    title: '修改登录密码',
  },
  'pages/my/myInfo/myInfo': { screen: () => import('./screens/Profile.vue'), title: '个人信息' },
  'pages/my/myInfo/myInfoEdit': {
    screen: () => import('./screens/ProfileEditor.vue'),
    title: '修改个人信息',
    buttons: [{ text: '保存' }],
  },
  'pages/my/myInfo/myPhoneEdit': {
    screen: () => import('./screens/PhoneEditor.vue'),
    bar: 'transparent',
    noRebound: true,
  },
  'pages/my/myInfo/concat': {
    screen: () => import('./screens/ServiceContact.vue'),
    title: '服务及建议',
  },
  'pages/my/myInfo/myWechat': {
    screen: () => import('./screens/WechatEditor.vue'),
    title: '我的微信号',
    buttons: [{ text: '保存' }],
  },
  'pages/login/login': {
    screen: () => import('./screens/SignIn.vue'),
    bar: 'custom',
    noRebound: true,
  },
  'pages/login/choseident': {
    screen: () => import('./screens/IdentityChoice.vue'),
    bar: 'custom',
    noRebound: true,
  },
  'pages/login/register': {
    screen: () => import('./screens/Register.vue'),
    bar: 'transparent',
    noRebound: true,
  },
  'pages/login/sendCode': {
    screen: () => import('./screens/CodeEntry.vue'),
    bar: 'transparent',
    noRebound: true,
  },
  'pages/login/password': {
    screen: () => import('./screens/ForgottenPassword.vue'),
    bar: 'transparent',
    noRebound: true,
  },
  'pages/login/wxBind': {
    screen: () => import('./screens/WechatBinding.vue'),
    bar: 'transparent',
    noRebound: true,
  },
  'pages/login/userAgreement': {
    screen: () => import('./screens/Agreement.vue'),
    title: '服务协议',
  },
  'pages/login/userPrivacy': { screen: () => import('./screens/Privacy.vue'), title: '隐私条款' },
  'pages/login/about': {
    screen: () => import('./screens/About.vue'),
    title: '关于',
    noRebound: true,
  },
} satisfies Record<string, RouteRow>
