/*
 * Plays WeChat's servers in memory, for sign-ins, template messages and the signatures of shared
 * pages. A sign-in runs from `signIn`, which leads back with a code, through `grant`, which trades
 * the code for an access token, to `personAt`, which trades that for a profile. Messages and page
 * tickets need the server's own token from `newToken`, which `believe` checks. Refusals are thrown
 * as `No` and turned into answers in one place, where faults are noted. Tests steer all this
 * through the returned `person`, `demands` and functions.
 */
import { createHash, randomBytes } from 'node:crypto'
import { minute, now } from '@server/clock'
import { playService, type Asked } from './playedService'

const account = {
  id: 'wxd678efh567hg6787',
  secret: 'played',
  page: '/connect/oauth2/authorize',
  scopes: ['snsapi_userinfo', 'snsapi_base'],
  minutes: 5,
}
const site = {
  id: 'wxsite0000000001',
  secret: 'sitesecret',
  page: '/connect/qrconnect',
  scopes: ['snsapi_login'],
  minutes: 10,
}
/**
 * `signIn` finds an app by its page and `grant` by its id, so both must differ between the two.
 */
const apps = [account, site]
/**
 * `send` compares these with sorted names, so they have to stand in sorted order.
 */
const template = { id: 'order-template', fields: ['thing1', 'thing2', 'time3'] }
const newSecret = () => randomBytes(20).toString('hex')

/** A no in WeChat's words, which has the status 200; what only a wrong question gets is a fault. */
class No extends Error {
  constructor(
    readonly code: number,
    message: string,
    readonly isFault = true,
  ) {
    super(message)
  }
}

/**
 * Plays WeChat: where people sign in, where servers ask, and the check of a page by its browser.
 * `publicUrl` is the address that the operator registered there.
 */
export async function playWechat(publicUrl: string) {
  /** The person who signs in next, and the faults that a test may ask for. */
  const person = { unionId: 'union-anna', nickName: '安娜', isBound: true, isSnapshot: false }
  // While this is true, `newToken` refuses with 40164 even when everything else is right.
  const demands = { isAddressUnknown: false }
  // Used codes stay, so that a second try hears 40163 and not 40029.
  const codes = new Map<string, { app: string; scope: string; end: number; isUsed: boolean }>()
  // By access token. `send` also reads it as the list of people whom the apps know.
  const grants = new Map<string, { openid: string; scope: string }>()
  const followers = new Set<string>()
  const messages = new Map<string, { touser: string; url: string; data: object }>()
  /** What people got, each time. */
  const arrived: { id: string; time: number }[] = []
  /** How often each path was asked. */
  const asked: Record<string, number> = {}
  // `origin` is where a sign-in leads back to. An empty token or ticket means that there is none,
  // and nothing is accepted in its place.
  let [origin, token, ticket] = [publicUrl, '', '']
  // Host and port must agree; the scheme may differ.
  const isOurs = (address: string) =>
    URL.canParse(address) && new URL(address).host === new URL(publicUrl).host
  // The same person is `o-wxsite0000000001-union-anna` at the site and somebody else at the
  // account; only the union id ties the two together.
  const openIdAt = (app: string) => `o-${app}-${person.unionId}`

  /** The person agrees at once, and is led back. */
  function signIn({ path, query }: Asked) {
    // The question mark is part of the match, so a path without a query belongs to no app.
    const app = apps.find(({ page }) => path.startsWith(`${page}?`))
    const [scope, back, state] = ['scope', 'redirect_uri', 'state'].map((name) => query.get(name)!)
    // The order of the fields matters to WeChat.
    const isInOrder = [...query.keys()].join() === 'appid,redirect_uri,response_type,scope,state'
    const isRight =
      isInOrder &&
      app?.id === query.get('appid') &&
      app?.scopes.includes(scope!) &&
      query.get('response_type') === 'code' &&
      /^[\w-]{1,128}$/.test(state!)
    // A person's browser asks here, not a server. These are plain errors, thrown outside the `try`
    // below, and don't become a JSON answer.
    if (!app || !isRight) throw new Error('该链接无法访问')
    if (!isOurs(back!)) throw new Error('redirect_uri 参数错误')
    const code = newSecret()
    const end = +now() + app.minutes * minute
    codes.set(code, { app: app.id, scope: scope!, end, isUsed: false })
    const address = new URL(back!)
    address.searchParams.set('code', code)
    address.searchParams.set('state', state!)
    // Keeps path and query but swaps the host for `origin`: `/back?x=1` becomes `origin` with
    // `/back?x=1&code=…&state=…`. A fragment is dropped.
    const Location = origin + address.pathname + address.search
    return new Response(null, { status: 302, headers: { Location } })
  }

  function grant(query: URLSearchParams) {
    const app = apps.find(({ id }) => id === query.get('appid'))
    const known = codes.get(query.get('code') ?? '')
    if (!app) throw new No(40013, 'invalid appid')
    if (app.secret !== query.get('secret')) throw new No(40125, 'invalid appsecret')
    if (query.get('grant_type') !== 'authorization_code') throw new No(40002, 'invalid grant_type')
    // An unknown code, one of the other app and one that is too old get the same answer. None is a
    // fault, since a person can bring an old code to a server that asks rightly.
    if (known?.app !== app.id || known.end < +now()) throw new No(40029, 'invalid code', false)
    if (known.isUsed) throw new No(40163, 'code been used', false)
    // Marked before the answer is made, so one code yields one grant.
    known.isUsed = true
    const [access, openid, { scope }] = [newSecret(), openIdAt(app.id), known]
    grants.set(access, { openid, scope })
    return {
      access_token: access,
      expires_in: 7200,
      refresh_token: newSecret(),
      openid,
      scope,
      ...(person.isBound && scope !== 'snsapi_base' && { unionid: person.unionId }),
      ...(person.isSnapshot && { is_snapshotuser: 1 }),
    }
  }

  function personAt(query: URLSearchParams) {
    const known = grants.get(query.get('access_token') ?? '')
    if (!known || known.openid !== query.get('openid')) throw new No(40001, 'invalid credential')
    // The narrow scope tells who somebody is by openid, but gives no profile.
    if (known.scope === 'snsapi_base') throw new No(48001, 'api unauthorized')
    return {
      openid: known.openid,
      nickname: person.nickName,
      sex: 0,
      privilege: [],
      headimgurl: 'http://thirdwx.qlogo.cn/mmopen/a/132',
      ...(person.isBound && { unionid: person.unionId }),
    }
  }

  const believe = (query: URLSearchParams) => {
    // An empty token is ruled out first; otherwise, after `forgetToken`, an empty `access_token`
    // would match it.
    if (!token || query.get('access_token') !== token)
      throw new No(40001, 'invalid credential, access_token is invalid or not latest', false)
  }

  function newToken(fields: Record<string, string>) {
    if (fields.grant_type !== 'client_credential') throw new No(40002, 'invalid grant_type')
    if (fields.appid !== account.id) throw new No(40013, 'invalid appid')
    if (fields.secret !== account.secret) throw new No(40125, 'invalid appsecret')
    if (demands.isAddressUnknown)
      throw new No(40164, 'invalid ip 203.0.113.9, not in whitelist', false)
    // Asking again gives the same token while there is one; after `forgetToken` a new one is made
    // and `believe` refuses the old.
    token ||= newSecret()
    return { access_token: token, expires_in: 7200 }
  }

  function send(fields: any) {
    const names = Object.keys(fields.data ?? {})
    if (![...grants.values()].some(({ openid }) => openid === fields.touser))
      throw new No(40003, 'invalid openid')
    // Someone known from the site alone passes the check above, but their openid begins with the
    // site's id and is refused here.
    if (!fields.touser.startsWith(`o-${account.id}-`)) throw new No(40003, 'invalid openid')
    if (fields.template_id !== template.id) throw new No(40037, 'invalid template_id')
    if (!isOurs(fields.url)) throw new No(40097, 'invalid args')
    const isFilled = (name: string) => {
      const { value } = fields.data[name]
      // Spreading counts whole code points, so an emoji of two code units counts as one. Twenty
      // pass, 21 don't; fields of other names have no limit.
      const isShort = !name.startsWith('thing') || [...value].length <= 20
      return value && isShort && !/[\r\n]/.test(value)
    }
    // Sorting makes the order of the fields irrelevant. A missing or additional one fails the
    // comparison before its value is read.
    if (names.sort().join() !== template.fields.join() || !names.every(isFilled))
      throw new No(47003, 'argument invalid')
    // Asked last, so a message to someone who doesn't follow has passed all other checks by then.
    if (!followers.has(fields.touser)) throw new No(43004, 'require subscribe', false)
    // For ten minutes it is known by its id.
    const { client_msg_id: id } = fields
    // The same id after nine minutes is answered with ok but doesn't arrive again; from ten
    // minutes on it does.
    const isNew = !arrived.some((one) => one.id === id && +now() - one.time < 10 * minute)
    if (isNew) arrived.push({ id, time: +now() })
    // Keyed by id, so a repeat replaces the fields and leaves the count in `msgid` as it is.
    messages.set(id, fields)
    return { errcode: 0, errmsg: 'ok', msgid: messages.size }
  }

  /**
   * The checks of WeChat's browser at each call of a page; `real` is the address that it holds for
   * the page's.
   */
  function checkPage(query: URLSearchParams) {
    const [appId, nonce, timestamp, signature, real] = [
      'appId',
      'nonceStr',
      'timestamp',
      'signature',
      'real',
    ].map((name) => query.get(name) ?? '')
    if (!isOurs(real!)) return { errMsg: 'config:invalid url domain' }
    // The server must have hashed this very text: same order, same lower-case names, and the
    // address without its fragment.
    const text = `jsapi_ticket=${ticket}&noncestr=${nonce}&timestamp=${timestamp}&url=${real!.split('#')[0]}`
    const isRight =
      ticket && appId === account.id && createHash('sha1').update(text).digest('hex') === signature
    return { errMsg: isRight ? 'config:ok' : 'config:invalid signature' }
  }

  function answer({ method, path, query, body }: Asked): object {
    const [place = ''] = path.split('?')
    switch (`${method} ${place}`) {
      case 'GET /sns/oauth2/access_token':
        return grant(query)
      case 'GET /sns/userinfo':
        return personAt(query)
      case 'POST /cgi-bin/stable_token':
        return newToken(JSON.parse(body))
      case 'GET /cgi-bin/ticket/getticket':
        believe(query)
        if (query.get('type') !== 'jsapi') throw new No(40097, 'invalid args')
        // Unlike the token, the ticket changes at every call, and signatures made with the one
        // before no longer pass `checkPage`.
        ticket = newSecret()
        return { errcode: 0, errmsg: 'ok', ticket, expires_in: 7200 }
      case 'POST /cgi-bin/message/template/send':
        believe(query)
        return send(JSON.parse(body))
      case 'GET /check':
        return checkPage(query)
      default:
        throw new Error(`${method} ${place}`)
    }
  }

  const { faults, ...service } = await playService((request) => {
    const [place = ''] = request.path.split('?')
    // Counted before anything can be refused, so refused questions count too.
    asked[place] = (asked[place] ?? 0) + 1
    if (place.startsWith('/connect/')) return signIn(request)
    // A page in the browser asks too.
    const headers = { 'Access-Control-Allow-Origin': '*' }
    try {
      return Response.json(answer(request), { headers })
    } catch (error) {
      // Other errors, such as an unknown path or a body that isn't JSON, go on to the played
      // service.
      if (!(error instanceof No)) throw error
      if (error.isFault) faults.push(`${place}: ${error.code} ${error.message}`)
      return Response.json({ errcode: error.code, errmsg: error.message })
    }
  })

  return {
    ...service,
    faults,
    person,
    demands,
    asked,
    messages,
    arrived,
    settings: {
      WECHAT_APP_ID: account.id,
      WECHAT_APP_SECRET: account.secret,
      WECHAT_SITE_ID: site.id,
      WECHAT_SITE_SECRET: site.secret,
      WECHAT_ORDER_TEMPLATE: `${template.id}:thing1=title,thing2=text,time3=time`,
      WECHAT_ADDRESS: service.address,
    },
    reach: (address: string) => (origin = address),
    // Holds for whoever `person` is at the time of the call.
    follow: () => followers.add(openIdAt(account.id)),
    /** The account knows the person, as after a sign-in. */
    meet() {
      // The token is given to nobody; the entry is enough for `send`, which looks for the openid
      // alone.
      const openid = openIdAt(account.id)
      grants.set(newSecret(), { openid, scope: 'snsapi_userinfo' })
      return openid
    },
    forgetToken: () => (token = ''),
    async checks(signature: object, real: string) {
      // Makes every value text. A missing field becomes the word `undefined`, and the signature
      // fails.
      const fields = Object.entries({
        ...signature,
        real,
      }).map(([name, value]) => [name, `${value}`])
      const reply = await fetch(`${service.address}/check?${new URLSearchParams(fields)}`)
      return (
        (await reply.json()) as {
          errMsg: string
        }
      ).errMsg
    },
  }
}
