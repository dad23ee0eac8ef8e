import { storage } from './storage'

/**
 * Messages, cards and half-written texts lay with their tab until January 2027. One that is open through
 * the update brings them along; a week later this file can go.
 */
const lists: Record<string, (one: any) => string> = {
  unsentMessages: ({ frame }) => frame.key,
  goodsCards: ({ demandGoodsOrderId }) => demandGoodsOrderId,
}

function bringAlong(key: string) {
  const left = JSON.parse(sessionStorage.getItem(key) ?? '{}')
  sessionStorage.removeItem(key)
  const named = Array.isArray(left)
    ? left.map((one) => [lists[key]!(one), one])
    : Object.entries(left)
  for (const [name, value] of named) storage.setIn(key, name, value)
}

for (const key of [...Object.keys(lists), 'halfWritten'])
  try {
    bringAlong(key)
  } catch {
    // A browser without storage has nothing to bring.
  }
