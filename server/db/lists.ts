/** A page of a list as the app asks for it; the first `offset` is 1. */
export interface PageWish {
  limit?: number
  offset?: number
}

/** For `ilike`: whatever holds this text. */
export const containing = (text: string) => `%${text.replace(/[\\%_]/g, '\\$&')}%`
