/** The server's time. Tests move it; nothing else reads the machine's clock. */
let offset = 0

export const now = () => new Date(Date.now() + offset)

export function moveClock(milliseconds: number) {
  offset += milliseconds
}

const china = new Intl.DateTimeFormat('sv-SE', {
  timeZone: 'Asia/Shanghai',
  dateStyle: 'short',
  timeStyle: 'medium',
})

/** "2027-01-31 08:05:09" as China's clocks show it, the form in which times travel. */
export const timeText = (time: Date | null | undefined) => (time ? china.format(time) : '')

/** "2027-01-31" in China. */
export const dayText = (time: Date) => timeText(time).slice(0, 10)

/** The moment that a text of a day or a time names in China. */
export function momentOf(text: string, endOfDay = false) {
  const full = text.length === 10 ? `${text} ${endOfDay ? '23:59:59.999' : '00:00:00'}` : text
  return new Date(`${full.replace(' ', 'T')}+08:00`)
}

/** When the day, and the month, began in China. */
export const today = () => momentOf(dayText(now()))
export const thisMonth = () => momentOf(`${dayText(now()).slice(0, 8)}01`)
