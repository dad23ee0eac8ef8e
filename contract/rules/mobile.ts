/** Eleven digits. The demo accounts' numbers begin with 12, which nobody has. */
export const isMobile = (phone: string) => /^1[2-9]\d{9}$/.test(phone)

/** The number in a text: a contact list gives it with blanks, dashes and its country code. */
export const mobileIn = (text: string) =>
  text
    .replace(/\D/g, '')
    .replace(/^(00)?86(?=1)/, '')
    .slice(0, 11)
