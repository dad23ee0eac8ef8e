import { BlockList, isIPv4, isIPv6 } from 'node:net'
import type { Context } from 'hono'
import { settings } from '../settings'

/**
 * The caller's whole address. A proxy's word counts only where one was announced, because anybody can
 * write that header.
 */
export function wholeAddressOf(c: Context) {
  const told = settings.behindProxy && c.req.header('x-forwarded-for')?.split(',').pop()?.trim()
  const { incoming } = c.env as { incoming?: { socket?: { remoteAddress?: string } } }
  return plainOf(told || incoming?.socket?.remoteAddress || '')
}

const plainOf = (address: string) => address.replace(/^::ffff:(?=[\d.]+$)/i, '').replace(/%.*/, '')

/**
 * The caller's address, as a line to the net: one of IPv6 has countless addresses with the same
 * first half.
 */
export const clientAddress = (c: Context) => networkOf(wholeAddressOf(c))

export function networkOf(address: string) {
  const plain = plainOf(address)
  if (!isIPv6(plain)) return isIPv4(plain) ? plain : ''
  const [head = '', tail] = plain.split('::')
  const [first, last] = [head, tail ?? ''].map((part) => part.split(':').filter(Boolean))
  const between = tail === undefined ? 0 : 8 - first!.length - last!.length
  const groups = [...first!, ...Array<string>(between).fill('0'), ...last!]
  return `${groups
    .slice(0, 4)
    .map((group) => parseInt(group, 16).toString(16))
    .join(':')}::`
}

const own = new BlockList()
for (const [net, bits] of [
  ['127.0.0.0', 8],
  ['10.0.0.0', 8],
  ['172.16.0.0', 12],
  ['192.168.0.0', 16],
] as const)
  own.addSubnet(net, bits)
own.addAddress('::', 'ipv6')
own.addSubnet('fc00::', 7, 'ipv6')
own.addSubnet('fe80::', 10, 'ipv6')

/** Behind an address of the own network may stand everybody: a proxy that nobody announced. */
export const isFromOutside = (line: string) =>
  Boolean(line) && !own.check(line, isIPv6(line) ? 'ipv6' : 'ipv4')

/** The address of a caller from outside; "" for any other. */
export function lineFromOutside(c: Context) {
  const line = clientAddress(c)
  return isFromOutside(line) ? line : ''
}
