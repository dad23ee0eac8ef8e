import { expect, test } from 'vitest'
import { provinceAt, provinceNames, streetIn } from './regions'

test.each([
  ['浙江', '浙江'],
  ['广西壮族自治区南宁市', '广西'],
  [' 广州市天河区1号', '广东'],
  ['深圳南山科技园', '广东'],
  ['义乌国际商贸城三区', '浙江'],
  ['北京朝阳区建国路8号', '北京'],
  // Two provinces have a district of that name, and neither is where the city 朝阳 lies.
  ['朝阳区建国路8号', undefined],
  ['朝阳市双塔区', '辽宁'],
  // A town of Qinghai, which begins like a province.
  ['海南藏族自治州共和县', '青海'],
  ['河北区光复道1号', undefined],
  ['中山北路12号', undefined],
  ['朝阳大街12号', undefined],
  ['中山公园东门', undefined],
  ['成都东大街12号', '四川'],
  ['华东', undefined],
  ['', undefined],
])('"%s" lies in %s', (address, province) => {
  expect(provinceNames.get(provinceAt(address) ?? '')).toBe(province)
})

test.each([
  ['广东省广州市天河区体育西路1号', '体育西路1号'],
  ['广东 广州 天河区 体育西路1号', '体育西路1号'],
  ['北京市朝阳区上海路5号', '上海路5号'],
  ['北京路5号', '北京路5号'],
  ['五爱市场3楼', '五爱市场3楼'],
])('the street in %s is %s', (address, street) => {
  expect(streetIn(address)).toBe(street)
})
