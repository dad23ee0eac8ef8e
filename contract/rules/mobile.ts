/** Eleven digits. The demo accounts' numbers begin with 12, which nobody has. */
export const isMobile = (phone: string) => /^1[2-9]\d{9}$/.test(phone)

/** A contact list gives numbers with blanks, dashes and their country code. */
const digitsIn = (text: string) =>
  text
    .normalize('NFKC')
    .replace(/\D/g, '')
    .replace(/^(00)?86(?=1)/, '')

/** The number in a text, as far as it is there yet. */
export const mobileIn = (text: string) => digitsIn(text).slice(0, 11)

/** A phone as it is kept: a mobile number bare, so that it is found, any other as it was written. */
export const barePhone = (text: string) =>
  /^[+\d\s()-]*$/.test(text) && isMobile(digitsIn(text)) ? digitsIn(text) : text
