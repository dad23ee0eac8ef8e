export function writeLog(value: unknown) {
  console.warn(value)
}
