/** Only pages of our web site may be shown under the app's own titles. */
export function isSitePage(address: string, site: string) {
  try {
    return new URL(address).href.startsWith(`${site}/`)
  } catch {
    return false
  }
}
