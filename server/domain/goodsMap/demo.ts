/*
 * Fills the demo world with one company's map: its administrator, 32 stores, and two people who
 * may look at them. The company is opened first, because its companyId goes into every other row
 * and its administrator's row gets a password later. The stores are built from the table of
 * dealers, with provinces worked out from their coordinates, and go in by one insert. The stores
 * and people are written straight to the table, past the checks of the roster, so rights,
 * provinces and dates must already have the form that those checks leave.
 */
import { eq } from 'drizzle-orm'
import type { RankLetter } from '@contract/rules/goodsMap'
import { at, dayText } from '../../clock'
import { regionUser } from '../../db/schema'
import { salesroomOf, storefrontOf } from '../../demo/gallery'
import { demoPassword } from '../../demo/people'
import type { DemoStep } from '../../demo/world'
import { newId } from '../../ids'
import { hashPassword } from '../../passwords'
import { openMapCompany } from './companies'
import { provinceAt } from './provinces'

/** Where the dealers are: their street, who runs the store, its rank, and its place. */
const dealers: [string, string, RankLetter, latitude: number, longitude: number][] = [
  ['浙江省杭州市拱墅区延安路385号', '陈慧敏', 'A', 30.2703, 120.1668],
  ['浙江省杭州市上城区解放路117号', '吴佳', 'C', 30.2489, 120.1712],
  ['浙江省杭州市西湖区文三路478号', '沈月', 'B', 30.2789, 120.1231],
  ['浙江省杭州市滨江区江南大道228号', '徐蓓', 'D', 30.2087, 120.2127],
  ['浙江省杭州市萧山区市心中路289号', '韩雪梅', 'C', 30.1852, 120.2707],
  ['浙江省杭州市余杭区南苑街99号', '蒋敏', 'E', 30.4206, 120.3025],
  ['浙江省宁波市鄞州区天童南路588号', '周海燕', 'B', 29.8183, 121.5491],
  ['浙江省温州市鹿城区五马街60号', '林晓燕', 'C', 28.0136, 120.6553],
  ['浙江省嘉兴市南湖区中山东路822号', '钱玲', 'D', 30.7626, 120.7613],
  ['浙江省绍兴市越城区解放北路202号', '孟佳佳', 'E', 30.0021, 120.5824],
  ['浙江省金华市义乌市稠州北路699号', '楼建芳', 'A', 29.3289, 120.0894],
  ['江苏省南京市秦淮区中山南路122号', '许静', 'B', 32.0386, 118.7846],
  ['江苏省苏州市姑苏区观前街245号', '顾丽娟', 'A', 31.3119, 120.6294],
  ['江苏省无锡市梁溪区中山路343号', '薛敏', 'C', 31.5748, 120.3017],
  ['江苏省常州市天宁区延陵西路1号', '潘婷', 'F', 31.7756, 119.9581],
  ['上海市静安区南京西路1601号', '陆怡', 'A', 31.2246, 121.4459],
  ['上海市徐汇区衡山路932号', '戴文静', 'B', 31.1995, 121.4403],
  ['上海市浦东新区张杨路501号', '朱琳', 'C', 31.2281, 121.5174],
  ['安徽省合肥市庐阳区淮河路77号', '方芳', 'D', 31.8665, 117.2917],
  ['福建省福州市鼓楼区八一七北路88号', '郑秀英', 'D', 26.0868, 119.2983],
  ['福建省厦门市思明区中山路76号', '苏晴', 'B', 24.4553, 118.0805],
  ['广东省广州市越秀区北京路168号', '梁颖仪', 'A', 23.1257, 113.2701],
  ['广东省广州市天河区天河路208号', '何丽仪', 'B', 23.1323, 113.3228],
  ['广东省深圳市福田区华强北路1078号', '黄佩珊', 'B', 22.5468, 114.0855],
  ['北京市朝阳区建国路87号', '王丹', 'A', 39.9087, 116.4787],
  ['北京市西城区西单北大街131号', '李静怡', 'C', 39.9108, 116.3741],
  ['山东省青岛市市南区香港中路50号', '孙倩', 'D', 36.0645, 120.3897],
  ['湖北省武汉市江汉区解放大道690号', '胡晓琴', 'C', 30.5812, 114.2706],
  ['湖南省长沙市芙蓉区黄兴中路188号', '彭娟', 'D', 28.1935, 112.9777],
  ['四川省成都市锦江区春熙路8号', '罗玉', 'B', 30.6574, 104.0788],
  ['重庆市渝中区民权路28号', '冉小红', 'C', 29.5572, 106.5771],
  ['陕西省西安市碑林区东大街456号', '马晓燕', 'E', 34.2602, 108.9512],
]

/** The last of an address, without its number. */
const streetOf = (address: string) => /([^省市区县]+?)\d+号$/.exec(address)?.[1] ?? ''

export const seed: DemoStep = async (db, { people, daysAgo }) => {
  // A name that people lacks gives undefined here, and the step fails only later, where its phone
  // is read.
  const who = (name: string) => people.find((person) => person.name === name)!
  const [head, staff, lower] = ['云裳服饰总部', '云裳小雅', '云裳服饰杭州武林店'].map(who)
  const { companyId, administratorId } = await at(daysAgo(300), () =>
    openMapCompany(db, { company: '云裳服饰', name: '总部管理员', phone: head!.phone }),
  )
  // 120 days back and 245 ahead, so 365 days between them with today inside, for stores and people
  // alike.
  const period = { startTime: dayText(daysAgo(120)), endTime: dayText(daysAgo(-245)) }
  // Each row is a promise, as provinceAt is async. Pictures are counted in pairs: n 0 takes
  // storefront 0, n 1 salesroom 0, n 3 salesroom 1. Stopped are n 15 and n 31, and creation runs
  // from 120 days ago to 89.
  const stores = dealers.map(async ([address, name, rank, latitude, longitude], n) => ({
    id: newId(),
    companyId,
    kind: 'store' as const,
    name,
    address,
    rank,
    ...period,
    latitude,
    longitude,
    province: await provinceAt({
      latitude,
      longitude,
    }),
    phone: `120001000${String(n + 1).padStart(2, '0')}`,
    shopName: `云裳服饰${streetOf(address)}店`,
    image: n % 3 === 2 ? '' : (n % 2 ? salesroomOf : storefrontOf)(head!, n >> 1),
    stopped: n % 16 === 15,
    createTime: daysAgo(120 - n),
  }))
  // One insert once all provinces are known; if one lookup fails, no store is written.
  await db.insert(regionUser).values(await Promise.all(stores))

  // One hash serves the administrator and both people; stores get none, as they don't sign in.
  const passwordHash = await hashPassword(demoPassword)
  const isAdministrator = eq(regionUser.id, administratorId)
  await db.update(regionUser).set({ passwordHash }).where(isAdministrator)
  const person = { companyId, kind: 'person' as const, passwordHash, ...period }
  // By the addresses above, the first sees 19 stores in four provinces, the second the 11 in 浙江.
  await db.insert(regionUser).values([
    {
      ...person,
      id: newId(),
      name: '小雅',
      phone: staff!.phone,
      label: '公司',
      may: 'edit',
      provinces: ['上海', '江苏', '浙江', '安徽'],
      createTime: daysAgo(90),
    },
    {
      ...person,
      id: newId(),
      name: '武林店店长',
      phone: lower!.phone,
      label: '代理',
      may: 'look',
      provinces: ['浙江'],
      createTime: daysAgo(60),
    },
  ])
}
