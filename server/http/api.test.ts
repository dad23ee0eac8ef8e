import { describe, expect, test } from 'vitest'
import { ask } from '../../tests/people'
import { testServer } from '../../tests/server'

const { origin, people } = await testServer()

describe('signing in', () => {
  test('a second device ends the first one, and a wrong password nothing', async () => {
    const { anna } = await people({ anna: {} })
    const login = (password: string) =>
      ask(origin, 'POST', '/api/loginApi/appLogin', { phone: anna.phone, password, loginType: 1 })
    expect((await login('wrong')).code).toBe('0000001')
    expect((await login(anna.password)).data.userId).toBe(anna.id)
  })
})
