import type { MyInfo } from '@contract/families/userInfoApi'
import { maybe, record, shown, text, word, type RouteRow } from '@/shell/rows'

/** Fields of the own profile that one editor changes. */
const editedFields = { name: 1, autograph: 2, telephone: 3 }

export const accountsRoutes = {
  'pages/shopMall/person/feedback': {
    screen: () => import('./screens/Feedback.vue'),
    title: '意见反馈',
  },
  'pages/shopMall/person/userList': {
    screen: () => import('./screens/SavedAccounts.vue'),
    title: '切换账号',
  },
  'pages/shopMall/person/certificate': {
    screen: () => import('./screens/ShopPapers.vue'),
    title: '开店资质证照',
    shape: 'form',
    buttons: [{ text: '修改', hidden: true }],
  },
  'pages/shopMall/person/account': {
    screen: () => import('./screens/AccountSafety.vue'),
    query: { phone: maybe(text) },
    title: '账号安全',
    shape: 'form',
  },
  'pages/shopMall/person/changphone': {
    screen: () => import('./screens/PhoneChange.vue'),
    title: '更换手机号',
  },
  'pages/shopMall/person/changepay': {
    screen: () => import('./screens/PayPasswordChange.vue'),
    query: { phone: maybe(text) },
    refusal: { of: 'needsPayPassword', button: '去设置' },
    title: '修改支付密码',
  },
  'pages/shopMall/person/changepasswd': {
    screen: () => import('./screens/PasswordChange.vue'),
    query: { phone: maybe(text) },
    title: '修改登录密码',
  },
  'pages/my/myInfo/myInfo': {
    screen: () => import('./screens/Profile.vue'),
    query: { data: maybe(record<Partial<MyInfo>>()) },
    title: '个人信息',
    shape: 'form',
  },
  'pages/my/myInfo/myInfoEdit': {
    screen: () => import('./screens/ProfileEditor.vue'),
    query: { type: word(editedFields), data: maybe(text) },
    title: '修改个人信息',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/my/myInfo/myPhoneEdit': {
    screen: () => import('./screens/PhoneEditor.vue'),
    query: { phone: maybe(text) },
    title: '修改登录手机号',
    shape: 'form',
  },
  'pages/my/myInfo/concat': {
    screen: () => import('./screens/ServiceContact.vue'),
    title: '服务及建议',
    shape: 'form',
  },
  'pages/my/myInfo/myWechat': {
    screen: () => import('./screens/WechatEditor.vue'),
    title: '我的微信号',
    shape: 'form',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/login/login': {
    screen: () => import('./screens/SignIn.vue'),
    query: { phone: maybe(text) },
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
    query: { type: maybe(word({ forgotten: 1 })) },
    bar: 'transparent',
    noRebound: true,
  },
  'pages/login/password': {
    screen: () => import('./screens/NewPassword.vue'),
    query: { type: word({ forgotten: 1, first: 2 }), phone: text, code: text },
    bar: 'transparent',
    noRebound: true,
  },
  'pages/login/wxBind': {
    screen: () => import('./screens/WechatBinding.vue'),
    query: {
      unionId: text,
      openId: text,
      wxCode: text,
      header: maybe(text),
      nickname: maybe(text),
    },
    bar: 'transparent',
    noRebound: true,
  },
  'pages/login/userAgreement': {
    screen: async () =>
      shown(import('./LegalText.vue'), {
        source: (await import('./texts/agreement.txt?raw')).default,
      }),
    title: '服务协议',
  },
  'pages/login/userPrivacy': {
    screen: async () =>
      shown(import('./LegalText.vue'), {
        source: (await import('./texts/privacy.txt?raw')).default,
      }),
    title: '隐私条款',
  },
  'pages/login/about': {
    screen: () => import('./screens/About.vue'),
    title: '关于',
    noRebound: true,
  },
} satisfies Record<string, RouteRow>
