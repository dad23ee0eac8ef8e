import { initialOf } from '@contract/rules/pinyin'

const collator = new Intl.Collator('zh-u-co-pinyin')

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
