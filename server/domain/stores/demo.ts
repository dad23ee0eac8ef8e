/*
 * Fills the demo with physical stores, applications of agents and merchant certifications. Stores
 * and applications go through the same functions that the API uses, run inside at so that their
 * rows carry times in the past. Merchants are inserted straight into the table with a state and
 * time of their own. The people named here have to exist in the demo world beforehand, since each
 * is looked up by name.
 */
import { at } from '../../clock'
import type { Db } from '../../db/connection'
import { merchant } from '../../db/schema'
import { paperOf, salesroomOf, storefrontOf } from '../../demo/gallery'
import type { DemoStep, DemoWorld } from '../../demo/world'
import { answerAgent, applicationsTo, applyAsAgent } from './agents'
import { addStore } from './stores'

/**
 * addStore refuses codes for which namesOfRegion finds no names, so these must be real ones.
 */
const hangzhou = { province: '330000', city: '330100', region: '330102' }
const huzhou = { province: '330000', city: '330500', region: '330502' }
const guangzhou = { province: '440000', city: '440100', region: '440111' }

/**
 * Owner, shop name, contact, place and street, read by position. The index counts as well: it goes
 * into the phone number, the age and the order of the pictures.
 */
const stores = [
  ['林夕女装', '林夕女装四季青店', '林夕', hangzhou, '杭海路31号四季青服装市场二楼2086'],
  ['林夕女装', '林夕女装湖州店', '林晓', huzhou, '红旗路86号浙北大厦一楼'],
  ['老周皮具', '老周皮具三元里批发部', '周建国', guangzhou, '解放北路1356号桂花岗皮具城A128'],
  ['云裳服饰总部', '云裳服饰延安路旗舰店', '陈慧敏', hangzhou, '延安路385号'],
  ['云裳服饰总部', '云裳服饰湖州店', '沈佳', huzhou, '人民路215号'],
] as const

/** The people who ask 林夕女装, how many days ago, and whether she has agreed. */
const agents = [
  ['小满优选', '陈小满', '杭州市', '上城区', '望江东路332号', '做代发三年了，想长期合作', 20, true],
  [
    '苏苏爱逛街',
    '苏晓晓',
    '杭州市',
    '上城区',
    '江锦路88号',
    '身边很多同事都喜欢你家的衣服',
    1,
    false,
  ],
] as const

/** One is paid online already, the other waits on the operator desk. */
const merchants = [
  ['林夕女装', '林夕', 'granted', 40],
  ['老周皮具', '周建国', 'asked', 0.3],
] as const

async function seedAgents(db: Db, { idOf, daysAgo, people }: DemoWorld) {
  const sellerId = idOf('林夕女装')
  for (const [n, [who, name, city, region, address, message, days, agreed]] of agents.entries()) {
    // The names must match those of the demo people to the letter; a misspelt one ends the seeding
    // here.
    const { wechat } = people.find((person) => person.name === who)!
    const from = { province: '浙江省', city, region, address }
    const form = { ...from, name, wechat, message, phone: `1200000030${n}` }
    await at(daysAgo(days), () => applyAsAgent(db, idOf(who), sellerId, form))
    // The list is newest first, so list[0] is the application just made. This holds as long as
    // agents are listed from the longest ago to the most recent.
    const { list } = await applicationsTo(db, sellerId, 'asked', {})
    // The answer comes a day after the question: asked 20 days ago, granted 19 days ago.
    if (agreed) await at(daysAgo(days - 1), () => answerAgent(db, sellerId, list[0]!.id, 'grant'))
  }
}

export const seed: DemoStep = async (db, world) => {
  const { idOf, people, daysAgo } = world
  const personCalled = (name: string) => people.find((person) => person.name === name)!
  for (const [n, [owner, shopName, contacts, place, address]] of stores.entries()) {
    const person = personCalled(owner)
    const pictures = [storefrontOf(person, n), salesroomOf(person, n)]
    // The remainder of n by 3 is 1 for the indexes 1 and 4, so those two stores show the salesroom
    // first and the others the storefront.
    const store = {
      shopName,
      contacts,
      ...place,
      address,
      wechat: person.wechat,
      phone: `1200000020${n}`,
      images: n % 3 === 1 ? pictures.toReversed() : pictures,
    }
    // The first store is 60 days old and the fifth 56. The times differ, so storesOf, which sorts
    // by them, gives an owner's stores in the order written above.
    await at(daysAgo(60 - n), () => addStore(db, idOf(owner), store))
  }
  await seedAgents(db, world)
  // handInMerchant would ask for a code sent to the phone and would leave each row waiting, so it
  // can't make the granted one. What it normally sets, the state and the time, is therefore given
  // here.
  await db.insert(merchant).values(
    merchants.map(([owner, name, state, days]) => {
      const person = personCalled(owner)
      return {
        userId: idOf(owner),
        type: '2' as const,
        state,
        time: daysAgo(days),
        businessLicense: paperOf('licence'),
        cardFront: paperOf('cardFront'),
        cardBack: paperOf('cardBack'),
        accountType: '1' as const,
        bankCarUserName: name,
        bankCarNumber: '6222020000000000001',
        openBank: '中国工商银行',
        accountName: '',
        corporateAccount: '',
        accountOpeningCertificate: '',
        phone: person.phone,
      }
    }),
  )
}
