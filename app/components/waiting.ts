/** Until when a grey shape was seen last. */
export const seenUntil = { time: -Infinity }
