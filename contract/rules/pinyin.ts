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
