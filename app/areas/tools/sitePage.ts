/** Whether a page belongs to our web site: under the app's own titles no other may be shown. */
export function isSitePage(address: string, site: string) {
  try {
    return new URL(address).href.startsWith(`${site}/`)
  } catch {
    return false
  }
}
