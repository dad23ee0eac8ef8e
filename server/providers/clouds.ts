/*
 * Builds signed POST requests for two clouds and returns them as an address and fetch options,
 * without sending anything. Both functions write the request out as lines, hash that text, and
 * sign the hash with HMAC-SHA256. What is signed must match what is sent byte for byte, so the
 * query, the body and the header values are each made once and used for both.
 */
import { createHash, createHmac, randomUUID } from 'node:crypto'
import { now } from '../clock'

/** Our account at a cloud. */
export interface CloudKey {
  id: string
  secret: string
}

/**
 * Hex text, because the digest becomes a line of the signed text; `hmac` gives raw bytes, so that
 * one result can be the key of the next.
 */
const sha256 = (text: string) => createHash('sha256').update(text).digest('hex')
const hmac = (key: string | Buffer, text: string) => createHmac('sha256', key).update(text).digest()

/** `encodeURIComponent` leaves five letters that the signature wants encoded. */
const encoded = (text: string) =>
  encodeURIComponent(text).replace(
    /[!'()*]/g,
    (letter) => `%${letter.charCodeAt(0).toString(16).toUpperCase()}`,
  )

/** A request to Aliyun; its fields travel in the address, and its body is empty. */
export function aliyunRequest(
  { id, secret }: CloudKey,
  address: string,
  [action, version]: readonly [action: string, version: string],
  fields: Record<string, string>,
  nonce: string = randomUUID(),
) {
  // Sorted by name, since the order is part of what is signed. { b: 'x y', a: '1' } becomes
  // a=1&b=x%20y.
  const query = Object.keys(fields)
    .sort()
    .map((name) => `${encoded(name)}=${encoded(fields[name]!)}`)
    .join('&')
  const headers = {
    'x-acs-action': action,
    'x-acs-content-sha256': sha256(''),
    'x-acs-date': now().toISOString().replace(/\.\d+/, ''),
    'x-acs-signature-nonce': nonce,
    'x-acs-version': version,
  }
  // By name, as they stand above.
  const signed = Object.entries({ host: new URL(address).host, ...headers })
  const names = signed.map(([name]) => name).join(';')
  const lines = signed.map((header) => header.join(':'))
  // The empty item leaves a blank line between the headers and their names. The last line is the
  // hash of the empty body, the same as in x-acs-content-sha256.
  const request = ['POST', '/', query, ...lines, '', names, sha256('')].join('\n')
  const signature = hmac(secret, `ACS3-HMAC-SHA256\n${sha256(request)}`).toString('hex')
  const proof = `ACS3-HMAC-SHA256 Credential=${id},SignedHeaders=${names},Signature=${signature}`
  return {
    address: `${address}/?${query}`,
    how: { method: 'POST', headers: { ...headers, Authorization: proof } },
  }
}

/** A request to Tencent Cloud; its fields are the body. */
export function tencentRequest(
  { id, secret }: CloudKey,
  address: string,
  [service, action, version, region]: readonly [
    service: string,
    action: string,
    version: string,
    region: string,
  ],
  fields: object,
) {
  const [time, type] = [now(), 'application/json; charset=utf-8']
  // Both come from one reading of the clock, so the seconds and the UTC day can't disagree around
  // midnight: 1970-01-02T00:00:00.500Z gives 86400 and 1970-01-02.
  const [timestamp, date] = [String(Math.floor(+time / 1000)), time.toISOString().slice(0, 10)]
  const body = JSON.stringify(fields)
  // Must name the same headers as `lines`, in the same order.
  const names = 'content-type;host'
  const lines = [`content-type:${type}`, `host:${new URL(address).host}`]
  // The third item is the query, empty here because the fields travel in the body, whose hash ends
  // the text.
  const request = ['POST', '/', '', ...lines, '', names, sha256(body)].join('\n')
  const scope = `${date}/${service}/tc3_request`
  const text = ['TC3-HMAC-SHA256', timestamp, scope, sha256(request)].join('\n')
  // Each result is the key of the next step, so the final key holds for one day and one service.
  // Both must equal those in `scope`.
  const key = hmac(hmac(hmac(`TC3${secret}`, date), service), 'tc3_request')
  const signature = hmac(key, text).toString('hex')
  const headers = {
    Authorization: `TC3-HMAC-SHA256 Credential=${id}/${scope}, SignedHeaders=${names}, Signature=${signature}`,
    'Content-Type': type,
    'X-TC-Action': action,
    'X-TC-Version': version,
    'X-TC-Region': region,
    'X-TC-Timestamp': timestamp,
  }
  return { address: `${address}/`, how: { method: 'POST', headers, body } }
}
