/** Eleven digits. The demo accounts' numbers begin with 12, which nobody has. */
export const isMobile = (phone: string) => /^1[2-9]\d{9}$/.test(phone)
