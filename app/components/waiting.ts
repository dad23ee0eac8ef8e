/** When a skeleton was last on the screen. */
export const seenUntil = { time: -Infinity }
