const format = new Intl.DateTimeFormat('en-CA', { timeZone: 'Asia/Shanghai' })

/** The day in China, "2027-01-31"; `shift` counts days from today. */
export const chinaDay = (shift = 0) => format.format(Date.now() + shift * 86_400_000)
