const grounds = ['#f7ba8c', '#8cb9f7', '#8fd3b0', '#c3a6ee', '#f2a3b3', '#e3c26f']

/** What stands in for a missing head picture: the first character of a name, on the colour that goes with it. */
export function faceOf(name: string) {
  const initial = [...name.trim()][0]?.toUpperCase() ?? ''
  return { initial, ground: grounds[(initial.codePointAt(0) ?? 0) % grounds.length]! }
}
