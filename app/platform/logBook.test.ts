import { expect, it } from 'vitest'
import { logEntry } from './logBook'

const time = Date.parse('2024-03-05T06:05:09+08:00')
const head = `\r\n${'='.repeat(38)}\r\n06:05:09 =>>>\r\n`

it('writes the header and the JSON text, or its Base64 after a blank', () => {
  expect(logEntry('请求错误', time)).toBe(`${head}"请求错误"`)
  expect(logEntry('请求错误', time, true)).toBe(
    `${head} ${Buffer.from('"请求错误"').toString('base64')}`,
  )
})

it('holds no token, password, code or query string', () => {
  const secrets = ['T0KEN', 'geheim', '135790']
  const [token, password, code] = secrets
  const values = [
    { headers: { token }, oldPassword: password, loginPasswd: password },
    `failed: http://a.b/api/loginApi/appLogin?phone=1&password=${password}&code=${code}`,
    `请求错误${JSON.stringify({ path: `/api/x?code=${code}`, token })}`,
  ]
  for (const value of values)
    for (const secret of secrets) expect(logEntry(value, time)).not.toContain(secret)
  expect(logEntry(values[1], time)).toContain('http://a.b/api/loginApi/appLogin')
})
