/** What the operator does about a refusal: by the names of the services, and by the words of each. */
const advice: Record<string, [RegExp, string][]> = {
  Alipay: [
    [/invalid-timestamp/, '请校准服务器时间'],
    [/permissions|ACCESS_FORBIDDEN/, '请在开放平台为该应用绑定手机网站支付和电脑网站支付'],
    [/BALANCE_NOT_ENOUGH/, '请为商户账户充值'],
    [/请求未被接受/, '请核对 ALIPAY_APP_ID 和 ALIPAY_PRIVATE_KEY，其应用公钥须已上传到该应用'],
  ],
  'WeChat Pay': [
    [
      /^SIGN_ERROR/,
      '请核对 WECHATPAY_MCH_ID、WECHATPAY_CERT_SERIAL 和 WECHATPAY_PRIVATE_KEY，并校准服务器时间',
    ],
    [/^(MCH_NOT_EXISTS|INVALID_MCHID)/, '请核对 WECHATPAY_MCH_ID'],
    [/^APPID_MCHID_NOT_MATCH/, '请在商户平台将 WECHAT_APP_ID 的服务号与商户号关联'],
    [/^NO_AUTH/, '请在商户平台开通 JSAPI支付、H5支付和 Native支付'],
    [/^NOT_?ENOUGH/, '请为商户账户充值'],
  ],
  WeChat: [
    [/: 40013 /, '请核对 WECHAT_APP_ID、WECHAT_SITE_ID'],
    [/: 40037 /, '请核对 WECHAT_ORDER_TEMPLATE 的模板ID'],
    [/: 40125 /, '请核对 WECHAT_APP_SECRET、WECHAT_SITE_SECRET'],
    [/: 40164 /, '请在公众平台将本服务器的地址加入IP白名单'],
    [/: 47003 /, '请核对 WECHAT_ORDER_TEMPLATE 的字段'],
  ],
  SMS: [
    [/AMOUNT_NOT_ENOUGH|OUT_OF_SERVICE|Insufficient/i, '请为短信账户充值'],
    [/LIMIT/i, '已达短信服务的上限，请在控制台调高'],
    [/TEMPLATE/i, '请核对 SMS_TEMPLATE'],
    [/isv.*SIGN|SignatureIncorrect/i, '请核对 SMS_SIGN'],
    [
      /AccessKey|AuthFailure|SignatureDoesNotMatch|Forbidden|Unauthorized/i,
      '请核对短信服务的密钥及其权限',
    ],
  ],
  Kuaidi100: [
    [/: (503|60[01]) /, '请核对 KUAIDI100_KEY、KUAIDI100_CUSTOMER，并确认账户有余额'],
    [/: 70[012] /, '请让卖家核对快递公司和单号'],
  ],
}

/**
 * Appends advice for the operator to a refusal, behind a full-width semicolon. The first pattern
 * that matches wins, so the order within a service counts: for SMS a text with both LIMIT and
 * TEMPLATE gets the advice about the limit. An unknown service or a refusal that no pattern fits
 * comes back unchanged. The patterns carry no g flag, which would make test remember its position
 * from one call to the next.
 */
export function withAdvice(service: string, refusal: string) {
  const found = advice[service]?.find(([pattern]) => pattern.test(refusal))
  return found ? `${refusal}；${found[1]}` : refusal
}
