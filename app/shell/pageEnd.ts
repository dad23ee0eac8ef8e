let over = false

/** Another page goes on from here: what still runs in this one keeps nothing and opens nothing any more. */
export const endPage = () => void (over = true)
export const isPageOver = () => over
