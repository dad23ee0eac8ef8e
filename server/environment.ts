/** Keeps the server from starting. Its words are for whoever runs it, and never hold a secret. */
export class WrongSetting extends Error {
  constructor(chinese: string, english: string) {
    super(`${chinese}\n${english}`)
  }
}

const wrong: WrongSetting[] = []

/** Settings are read before there is anybody to tell; the start asks here what was wrong with them. */
export function refuseWrongSettings() {
  if (wrong.length) throw wrong[0]
}

/** An empty setting is an absent one. */
export const textSetting = (name: string, usual = '') => process.env[name] || usual

interface Kind<Value> {
  /** Undefined for what it can't be. */
  read: (text: string) => Value | undefined
  /** What it can be, in Chinese and in English. */
  may: [string, string]
}

function setting<Value>(name: string, usual: Value, { read, may }: Kind<Value>) {
  const text = textSetting(name).trim()
  if (!text) return usual
  const value = read(text)
  if (value !== undefined) return value
  wrong.push(
    new WrongSetting(
      `${name} 应为${may[0]}，现在是“${text}”。`,
      `${name} is "${text}", but must be ${may[1]}.`,
    ),
  )
  return usual
}

export const flagSetting = (name: string, usual = false) =>
  setting(name, usual, {
    read: (text) => ({ 0: false, 1: true })[text],
    may: ['0 或 1', '0 or 1'],
  })

export const numberSetting = (name: string, usual: number, [least, most]: [number, number]) =>
  setting(name, usual, {
    read: (text) =>
      /^\d+$/.test(text) && Number(text) >= least && Number(text) <= most
        ? Number(text)
        : undefined,
    may: [`${least} 到 ${most} 的整数`, `a whole number from ${least} to ${most}`],
  })
