/** The first character of each letter in the order of Chinese dictionaries. No word begins with I, U or V. */
const starts = '阿八嚓哒妸发旮哈讥咔垃痳拏噢妑七呥扨它穵夕丫帀'
const letters = 'ABCDEFGHJKLMNOPQRSTWXYZ'

const collator = new Intl.Collator('zh-u-co-pinyin')

/** The letter under which a directory lists a name, "#" for everything else. */
export function initialOf(name: string): string {
  const first = [...name.trim()][0] ?? ''
  if (/[a-z]/i.test(first)) return first.toUpperCase()
  if (!/\p{Script=Han}/u.test(first)) return '#'
  let at = letters.length - 1
  while (at > 0 && collator.compare(first, starts[at]!) < 0) at--
  return letters[at]!
}

/** Rows in groups from A to Z and "#" last, each sorted as a dictionary does. */
export function byInitial<Row>(rows: Row[], nameOf: (row: Row) => string) {
  const groups = new Map<string, Row[]>()
  for (const row of [...rows].sort((a, b) => collator.compare(nameOf(a), nameOf(b)))) {
    const letter = initialOf(nameOf(row))
    groups.set(letter, [...(groups.get(letter) ?? []), row])
  }
  const order = (letter: string) => (letter === '#' ? '~' : letter)
  return [...groups]
    .sort(([a], [b]) => (order(a) < order(b) ? -1 : 1))
    .map(([letter, list]) => ({ letter, list }))
}
