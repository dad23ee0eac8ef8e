/** Appends an entry to the day's log. Nobody waits for it, and a failure is only told here. */
export function writeLog(value: unknown, encoded = false) {
  const time = Date.now()
  import('./logBook')
    .then(({ enter }) => enter(value, time, encoded))
    .catch((error) => console.error('日志写入错误', error))
}
