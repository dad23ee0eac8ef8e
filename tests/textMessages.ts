/*
 * Answers requests for text messages as two cloud services would, and keeps the accepted messages
 * in memory for tests to read. One handler tells the services apart by the `authorization` header.
 * It first looks for a fault in the signed request and only then lets the message be checked and
 * stored. Faults of the first kind are collected in `faults`, while a refused message shows only
 * in the answer. Both services share `texts` and `demands`, so the limits count a phone's messages
 * across them, and time is taken from the server's clock.
 */
import { createHash, createHmac } from 'node:crypto'
import { day, hour, minute, now } from '@server/clock'
import { playService, type Asked } from './playedService'

const sha256 = (text: string) => createHash('sha256').update(text).digest('hex')
const hmac = (key: string | Buffer, text: string) => createHmac('sha256', key).update(text).digest()
/**
 * The distance counts in both directions, and the limit itself still passes. A date that can't be
 * read becomes NaN, which is never near.
 */
const isNear = (time: number, minutes: number) => Math.abs(time - +now()) <= minutes * minute

const [id, secret, sign, appId] = ['testid', 'testsecret', '测试签名', '1400000001']
/** The template of each product. */
const templates = { aliyun: 'SMS_1', 'aliyun-verify': '100001', tencent: '1' }
type Product = keyof typeof templates

/** How many messages a phone takes within which time. */
const limits = [
  [minute, 1],
  [hour, 5],
  [day, 10],
] as const

/** Plays the SMS services of both clouds: checks each signature over what really arrived. */
export async function playTextMessages() {
  const texts: { phone: string; code: string; by: Product; time: number }[] = []
  /** The refusal that a test may ask for, in the service's own words. */
  const demands = { refusal: '' }
  // Nonces that were accepted once; they are remembered for as long as this service lives.
  const nonces = new Set<string>()

  const isTooMuch = (phone: string) =>
    limits.some(([period, most]) => {
      // A text counts while it is younger than the period. One sent 59 seconds ago fills the
      // minute's limit of 1, and at exactly 60 seconds it is out.
      const recent = texts.filter((text) => text.phone === phone && +now() - text.time < period)
      return recent.length >= most
    })

  /** The fault of a request to Aliyun, whatever it asks for. */
  function aliyunFault({ method, query, headers, body }: Asked) {
    const [, who, list = '', signature] =
      /^ACS3-HMAC-SHA256 Credential=([^,]+),SignedHeaders=([^,]+),Signature=(\w+)$/.exec(
        headers.get('authorization') ?? '',
      ) ?? []
    // When the header is missing or has another form, `who` is undefined, so the request ends here
    // too.
    if (who !== id) return 'InvalidAccessKeyId.NotFound'
    const names = list.split(';')
    // The host and each `x-acs-` header have to be among the signed ones, or a changed value could
    // go unnoticed.
    const must = ['host', ...[...headers.keys()].filter((name) => name.startsWith('x-acs-'))]
    if (must.some((name) => !names.includes(name))) return 'IncompleteSignature'
    // `encodeURIComponent` leaves these five characters alone, but the signed text needs them
    // encoded as well: `(` becomes `%28`.
    const encoded = (text: string) =>
      encodeURIComponent(text).replace(
        /[!'()*]/g,
        (letter) => `%${letter.charCodeAt(0).toString(16).toUpperCase()}`,
      )
    const fields = [...query]
      .sort(([a], [b]) => (a < b ? -1 : 1))
      .map((field) => field.map(encoded).join('='))
    const lines = names.map((name) => `${name}:${headers.get(name)}`)
    // The empty entry after the header lines gives the blank line that the signed form has there.
    // Without it no signature would match.
    const text = [method, '/', fields.join('&'), ...lines, '', list, sha256(body)].join('\n')
    const isBody = headers.get('x-acs-content-sha256') === sha256(body)
    const right = hmac(secret, `ACS3-HMAC-SHA256\n${sha256(text)}`).toString('hex')
    if (!isBody || signature !== right) return 'SignatureDoesNotMatch'
    const [time, nonce] = [headers.get('x-acs-date'), headers.get('x-acs-signature-nonce')]
    if (!/^[\d-]{10}T[\d:]{8}Z$/.test(time ?? '') || !isNear(Date.parse(time!), 15))
      return 'InvalidTimeStamp.Expired'
    if (!nonce || nonces.has(nonce)) return 'SignatureNonceUsed'
    // The nonce is used up only when the signature and the time were right, so a request refused
    // for one of these leaves it free.
    nonces.add(nonce)
    return headers.get('x-acs-version') === '2017-05-25' ? '' : 'InvalidVersion'
  }

  function sendByAliyun({ query, headers }: Asked) {
    const isCheck = headers.get('x-acs-action') === 'SendSmsVerifyCode'
    if (!isCheck && headers.get('x-acs-action') !== 'SendSms') return 'InvalidAction.NotFound'
    const by = isCheck ? 'aliyun-verify' : 'aliyun'
    const phone = query.get(isCheck ? 'PhoneNumber' : 'PhoneNumbers') ?? ''
    const { code, min } = JSON.parse(query.get('TemplateParam') ?? '{}')
    if (query.get('SignName') !== sign) return 'isv.SMS_SIGNATURE_ILLEGAL'
    if (query.get('TemplateCode') !== templates[by]) return 'isv.SMS_TEMPLATE_ILLEGAL'
    if (!code || (isCheck && !min)) return 'isv.TEMPLATE_MISSING_PARAMETERS'
    if (!/^1[3-9]\d{9}$/.test(phone)) return 'isv.MOBILE_NUMBER_ILLEGAL'
    if (isTooMuch(phone)) return 'isv.BUSINESS_LIMIT_CONTROL'
    // The demanded refusal comes last, so a malformed message still gets its own error first.
    // Nothing is stored for a refused message, and it doesn't count toward the limits.
    if (demands.refusal) return demands.refusal
    texts.push({ phone, code, by, time: +now() })
    return 'OK'
  }

  /** The same for Tencent Cloud. */
  function tencentFault({ method, path, headers, body }: Asked) {
    const [, who, date = '', list = '', signature] =
      /^TC3-HMAC-SHA256 Credential=([^/]+)\/([\d-]+)\/sms\/tc3_request, SignedHeaders=([^,]+), Signature=(\w+)$/.exec(
        headers.get('authorization') ?? '',
      ) ?? []
    if (who !== id) return 'AuthFailure.SecretIdNotFound'
    const names = list.split(';')
    if (!names.includes('host') || !names.includes('content-type'))
      return 'AuthFailure.InvalidAuthorization'
    const timestamp = headers.get('x-tc-timestamp') ?? ''
    const time = new Date(Number(timestamp) * 1000)
    // The order matters: `toISOString` throws on an invalid date, but `isNear` is false for it and
    // ends the check before that.
    if (!isNear(+time, 5) || time.toISOString().slice(0, 10) !== date)
      return 'AuthFailure.SignatureExpire'
    const lines = names.map((name) => `${name}:${headers.get(name)}`)
    const request = [method, path, '', ...lines, '', list, sha256(body)].join('\n')
    const text = ['TC3-HMAC-SHA256', timestamp, `${date}/sms/tc3_request`, sha256(request)]
    // Each step takes the raw bytes of the one before as its key. Turning them into hex in between
    // would give another key.
    const key = hmac(hmac(hmac(`TC3${secret}`, date), 'sms'), 'tc3_request')
    if (hmac(key, text.join('\n')).toString('hex') !== signature)
      return 'AuthFailure.SignatureFailure'
    const isKnown =
      headers.get('x-tc-action') === 'SendSms' && headers.get('x-tc-version') === '2021-01-11'
    if (!isKnown) return 'InvalidAction'
    return headers.get('x-tc-region') ? '' : 'MissingParameter'
  }

  function sendByTencent({ body }: Asked) {
    const fields = JSON.parse(body)
    const [number = ''] = fields.PhoneNumberSet
    const [code] = fields.TemplateParamSet
    // The prefix is dropped so that a phone is stored the same way for both services, otherwise
    // the shared limits would count it twice.
    const phone = number.replace('+86', '')
    if (fields.SmsSdkAppId !== appId) return 'UnauthorizedOperation.SmsSdkAppIdVerifyFail'
    if (fields.SignName !== sign) return 'FailedOperation.SignatureIncorrectOrUnapproved'
    if (fields.TemplateId !== templates.tencent)
      return 'FailedOperation.TemplateIncorrectOrUnapproved'
    if (!/^\+861[3-9]\d{9}$/.test(number)) return 'InvalidParameterValue.IncorrectPhoneNumber'
    if (isTooMuch(phone)) return 'LimitExceeded.PhoneNumberThirtySecondLimit'
    if (demands.refusal) return demands.refusal
    texts.push({ phone, code, by: 'tencent', time: +now() })
    return 'Ok'
  }

  const { faults, ...service } = await playService((asked) => {
    if (asked.headers.get('authorization')?.startsWith('ACS3')) {
      const fault = aliyunFault(asked)
      if (fault) faults.push(fault)
      // An empty fault lets the message through to be sent, so a request with a fault never
      // reaches `texts`.
      const said = fault || sendByAliyun(asked)
      return Response.json({ Code: said, Message: said }, { status: fault ? 400 : 200 })
    }
    const fault = tencentFault(asked)
    if (fault) faults.push(fault)
    // Here a fault and a refused message look different: the first is an `Error`, the second a
    // code within `SendStatusSet`. Both come with status 200, so a client has to read the body.
    const answer = fault
      ? { Error: { Code: fault, Message: fault } }
      : { SendStatusSet: [{ Code: sendByTencent(asked), Message: '' }] }
    return Response.json({ Response: answer })
  })

  return {
    ...service,
    faults,
    texts,
    demands,
    // Gives the settings that point a server at this service, with the same key, sign and template
    // that the checks above expect. For other products the spread of `false` adds nothing, so only
    // Tencent gets `SMS_APP_ID`.
    settings: (product: Product) => ({
      SMS_PROVIDER: product,
      SMS_KEY_ID: id,
      SMS_KEY_SECRET: secret,
      SMS_SIGN: sign,
      SMS_TEMPLATE: templates[product],
      SMS_ADDRESS: service.address,
      ...(product === 'tencent' && { SMS_APP_ID: appId }),
    }),
  }
}
