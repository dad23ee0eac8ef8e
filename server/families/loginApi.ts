import { loginApi } from '@contract/families/loginApi'
import { eq } from 'drizzle-orm'
import { answer } from '../answer'
import { account } from '../db/schema'
import { signIn } from '../domain/accounts'
import { passwordFits } from '../passwords'
import { refuse } from '../refusal'

export default answer(loginApi, {
  async appLogin({ phone, password }, { db, device }) {
    const [row] = await db.select().from(account).where(eq(account.phone, phone))
    if (!(await passwordFits(password, row?.passwordHash ?? ''))) refuse('手机号或密码错误')
    return signIn(db, row!.id, device)
  },
})
