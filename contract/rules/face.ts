const grounds = ['#f7ba8c', '#8cb9f7', '#8fd3b0', '#c3a6ee', '#f2a3b3', '#e3c26f'] as const

/** What stands in for a missing head picture: the name's first character, and the colour behind it. */
export function faceOf(name: string) {
  const letter = [...name.trim()][0]?.toUpperCase() ?? ''
  return { letter, ground: grounds[(letter.codePointAt(0) ?? 0) % grounds.length]! }
}
