const grounds = ['#f7ba8c', '#8cb9f7', '#8fd3b0', '#c3a6ee', '#f2a3b3', '#e3c26f'] as const

/**
 * What stands in for a missing head picture: the name's first character, and a colour of the whole name behind it.
 * Of people who have given themselves no name the last digits tell.
 */
export function faceOf(name: string) {
  const letters = [...name.trim()]
  const [, digits] = /^用户\d*(\d\d)$/.exec(name) ?? []
  const mixed = letters.reduce((seed, letter) => (seed * 31 + letter.codePointAt(0)!) % 9973, 0)
  return {
    letter: digits ?? letters[0]?.toUpperCase() ?? '',
    ground: grounds[mixed % grounds.length]!,
  }
}
