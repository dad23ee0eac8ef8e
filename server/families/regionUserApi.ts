import { regionUserApi } from '@contract/families/regionUserApi'
import { entryKinds, entryStates } from '@contract/rules/goodsMap'
import { codePurposes, signInProofs } from '@contract/rules/signIn'
import { eq } from 'drizzle-orm'
import { answer } from '../answer'
import { regionUser } from '../db/schema'
import { transaction } from '../db/transaction'
import { newPassword } from '../domain/accounts/accounts'
import { acceptCode, useAcceptedCode } from '../domain/accounts/codes'
import { countTry, forgetTries } from '../domain/accounts/tries'
import * as companies from '../domain/goodsMap/companies'
import * as roster from '../domain/goodsMap/roster'
import { companiesOf, openMap, personWith, sessionOf, viewerOf } from '../domain/goodsMap/viewer'
import { passwordFits } from '../passwords'
import { refuse } from '../refusal'

export default answer(regionUserApi, {
  async doGetUserListByPhone({ phone }, { db }) {
    return { list: await companiesOf(db, phone) }
  },
  async login({ phone, password, code, loginType, companyId }, { db, caller, from }) {
    if (loginType === signInProofs.code) {
      await acceptCode(db, phone, codePurposes.check, code, from, caller.userId)
      return transaction(db, async (tx) => {
        await useAcceptedCode(tx, phone, codePurposes.check, caller.userId)
        return openMap({ db: tx, caller }, await personWith(tx, phone, companyId))
      })
    }
    const aim = `map password ${phone}`
    await countTry(db, `${aim} ${from}`, { most: 8 })
    await countTry(db, aim, { most: 60 })
    const person = await personWith(db, phone, companyId)
    if (!(await passwordFits(password, person?.passwordHash ?? ''))) refuse('手机号或密码错误')
    await forgetTries(db, aim)
    return openMap({ db, caller }, person)
  },
  async doGetUserDetailByPhone({ phone, companyId }, context) {
    const viewer = await viewerOf(context)
    if (viewer.phone !== phone || viewer.companyId !== companyId) refuse('请先登录控货系统')
    return { user: sessionOf(viewer) }
  },
  async updatePassword({ phone, oldPwd, newPwd }, context) {
    const { db } = context
    const { id, phone: own, passwordHash } = await viewerOf(context)
    if (phone !== own) refuse('请输入当前登录的手机号')
    if (passwordHash) {
      const aim = `map password ${phone}`
      await countTry(db, `${aim} ${context.from}`, { most: 8 })
      if (!(await passwordFits(oldPwd, passwordHash))) refuse('原密码错误')
      await forgetTries(db, aim)
    }
    const changed = { passwordHash: await newPassword(newPwd, phone) }
    await db.update(regionUser).set(changed).where(eq(regionUser.id, id))
  },

  async doGetUserList(wish, context) {
    const viewer = await viewerOf(context, wish.type === entryKinds.store ? 'look' : 'edit')
    return { list: await roster.rosterOf(context.db, viewer, wish) }
  },
  async doGetUserDetail({ id }, context) {
    return { user: await roster.entryRow(context.db, await viewerOf(context), id) }
  },
  async addRegionUser(form, context) {
    await roster.addEntry(context.db, await viewerOf(context, 'edit'), form)
  },
  async updateRegionUser({ id, ...form }, context) {
    await roster.changeEntry(context.db, await viewerOf(context, 'edit'), id, form)
  },
  async updateImage({ id, image }, context) {
    await roster.changeImage(context.db, await viewerOf(context, 'edit'), id, image)
  },
  async updateTime({ id, ...period }, context) {
    await roster.changePeriod(context.db, await viewerOf(context, 'edit'), id, period)
  },
  async updateState({ id, state }, context) {
    await roster.stopEntry(
      context.db,
      await viewerOf(context, 'edit'),
      id,
      state === entryStates.stopped,
    )
  },
  async deletedById({ id }, context) {
    await roster.deleteEntry(context.db, await viewerOf(context, 'edit'), id)
  },

  async updateCompany({ company }, context) {
    const { companyId } = await viewerOf(context, 'edit')
    await companies.renameCompany(context.db, companyId, company)
  },
  async doGetLabel(_, context) {
    const { companyId } = await viewerOf(context, 'edit')
    return { list: await companies.mapLabels(context.db, companyId) }
  },
  async addLabel({ label }, context) {
    await companies.addLabel(context.db, (await viewerOf(context, 'edit')).companyId, label)
  },
  async doGetRank(_, context) {
    return { list: await companies.ranksOf(context.db, (await viewerOf(context)).companyId) }
  },
  async updateRegionRank({ list }, context) {
    await companies.changeRanks(context.db, (await viewerOf(context, 'rule')).companyId, list)
  },
})
