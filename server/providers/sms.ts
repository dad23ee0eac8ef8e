/*
 * Sends codes by text message through the provider that the settings name, and reduces its answer
 * to a few states. `connectSms` checks the settings and picks an entry of `providers`, which binds
 * them into a `Send`. On each call that function puts the question and returns the provider's own
 * code. `sendCode` then looks up this code, or the message of an error, in `results`. Wrong
 * settings throw on connecting; after that, trouble in sending comes back as a state and not as a
 * rejection.
 */
import { WrongSetting } from '../environment'
import { aliyunRequest, tencentRequest, type CloudKey } from './clouds'
import { noteRefusal } from './health'
import { askJson } from './json'
import { settingsOf } from './service'

/**
 * `unanswered`: it may have gone out before the answer was lost. `trouble` is in the provider's own words,
 * for the operator.
 */
export interface SmsResult {
  state: 'sent' | 'unanswered' | 'tooOften' | 'wrongPhone' | 'failed'
  trouble?: string
}

interface SmsProvider {
  /** Never repeat it by itself: each call is a message. A phone takes one a minute. */
  sendCode(phone: string, code: string, minutes: number): Promise<SmsResult>
}

/** Answers the provider's own code for what became of the message. */
type Send = (phone: string, code: string, minutes: number) => Promise<string>

interface Given {
  key: CloudKey
  sign: string
  template: string
}

const service = '短信 (SMS)'
/**
 * With none of these there is no connection, with only some of them `settingsOf` throws.
 */
const names = ['SMS_PROVIDER', 'SMS_KEY_ID', 'SMS_KEY_SECRET', 'SMS_SIGN', 'SMS_TEMPLATE'] as const
/**
 * Half of what `ask` allows by default.
 */
const seconds = 5
/**
 * Read anew for each message, unlike the other settings, which are bound on connecting.
 */
const addressOr = (own: string) => process.env.SMS_ADDRESS || own

/**
 * The phone comes as a record because the two products name that field differently. `facts` fills
 * the template and travels as JSON text, such as {"code":"042137"}.
 */
async function sendByAliyun(
  { key, sign, template }: Given,
  address: string,
  action: string,
  phone: Record<string, string>,
  facts: Record<string, string>,
) {
  const request = aliyunRequest(key, addressOr(address), [action, '2017-05-25'], {
    ...phone,
    SignName: sign,
    TemplateCode: template,
    TemplateParam: JSON.stringify(facts),
  })
  const said = await askJson<{ Code?: string }>('SMS', request.address, request.how, seconds)
  // An answer without a code fits no pattern in `results` and so ends as `failed`.
  return said.Code ?? 'no code'
}

const providers: Record<string, (given: Given) => Send> = {
  // The minutes aren't passed on here, so the template can't ask for them.
  aliyun: (given) => (phone, code) =>
    sendByAliyun(
      given,
      'https://dysmsapi.aliyuncs.com',
      'SendSms',
      { PhoneNumbers: phone },
      { code },
    ),

  /** For people without a company: signature and template are Aliyun's. */
  'aliyun-verify': (given) => (phone, code, minutes) =>
    sendByAliyun(
      given,
      'https://dypnsapi.aliyuncs.com',
      'SendSmsVerifyCode',
      { PhoneNumber: phone },
      { code, min: String(minutes) },
    ),

  // Asks for the settings a second time with SMS_APP_ID added, so that its absence stops the
  // start. The result can't be undefined, as `connectSms` has already found the others.
  tencent({ key, sign, template }) {
    const { SMS_APP_ID: appId } = settingsOf(service, [...names, 'SMS_APP_ID'])!
    return async (phone, code) => {
      const request = tencentRequest(
        key,
        addressOr('https://sms.tencentcloudapi.com'),
        ['sms', 'SendSms', '2021-01-11', 'ap-guangzhou'],
        {
          PhoneNumberSet: [`+86${phone}`],
          SmsSdkAppId: appId,
          SignName: sign,
          TemplateId: template,
          TemplateParamSet: [code],
        },
      )
      const { Response: said } = await askJson<{
        Response: { Error?: { Code: string }; SendStatusSet?: { Code: string }[] }
      }>('SMS', request.address, request.how, seconds)
      // `Error` refuses the whole request. Otherwise there is a status for each phone, and as one
      // phone is sent, the first is the one.
      return said.Error?.Code ?? said.SendStatusSet?.[0]?.Code ?? 'no code'
    }
  },
}

/**
 * The first pattern that fits decides, and what fits none is `failed`. "SMS gave no answer:
 * TimeoutError" becomes `unanswered`, but with ECONNREFUSED it is `failed`, because then nothing
 * was sent. Adding a code to the second line tells callers that a message may be on its way.
 */
const results: [RegExp, SmsResult['state']][] = [
  [/^ok$/i, 'sent'],
  [/gave no answer: (TimeoutError|ECONNRESET|UND_ERR_SOCKET)$/, 'unanswered'],
  // Other limits are the operator's own, and keep everybody from a code.
  [
    /BUSINESS_LIMIT_CONTROL$|^biz\.FREQUENCY$|^LimitExceeded\.(PhoneNumber|DeliveryFrequency)/,
    'tooOften',
  ],
  [/MOBILE_NUMBER_ILLEGAL$|\.IncorrectPhoneNumber$/, 'wrongPhone'],
]

/** The provider whose settings are there sends the codes. */
export function connectSms(): SmsProvider | undefined {
  const given = settingsOf(service, names)
  if (!given) return undefined
  // `hasOwn` keeps out names that every object inherits, such as `toString`.
  const connect = Object.hasOwn(providers, given.SMS_PROVIDER) && providers[given.SMS_PROVIDER]
  if (!connect) {
    const known = Object.keys(providers).join(', ')
    throw new WrongSetting(
      `SMS_PROVIDER 应为以下之一：${known}。`,
      `SMS_PROVIDER must be one of these: ${known}.`,
    )
  }
  const send = connect({
    key: { id: given.SMS_KEY_ID, secret: given.SMS_KEY_SECRET },
    sign: given.SMS_SIGN,
    template: given.SMS_TEMPLATE,
  })
  return {
    async sendCode(phone, code, minutes) {
      // Turns a rejection into a value too, and remembers which it was: both are looked up alike,
      // but only a real answer can be a refusal.
      const [said, isAnswer] = await send(phone, code, minutes).then(
        (answer) => [answer, true] as const,
        (error: Error) => [error.message, false] as const,
      )
      const state = results.find(([pattern]) => pattern.test(said))?.[1] ?? 'failed'
      // Limits on a phone and wrong numbers aren't noted, since they say nothing against the
      // connection. Errors aren't either, as they are no refusal by the provider.
      if (isAnswer && state === 'failed') noteRefusal('SMS', said)
      return /^ok$/i.test(said) ? { state } : { state, trouble: said }
    },
  }
}
