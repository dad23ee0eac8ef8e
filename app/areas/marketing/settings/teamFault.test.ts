import { expect, test } from 'vitest'
import { teamFault, type TeamForm } from './teamFault'

const form: TeamForm = {
  total: '10.3',
  minCondition: '0',
  timeType: '2',
  startTime: '',
  endTime: '',
  captainCouponNum: '2',
  captainCouponMoney: '5',
  captainTotal: '10',
  memberOneCouponMoney: '0.1',
  memberTwoCouponMoney: '0.1',
  memberThreeCouponMoney: '0.1',
}
test.each([
  [{}, ''],
  [{ total: '' }, '请输入总奖励金额'],
  [{ memberTwoCouponMoney: '', total: '-1' }, '请输入参与者奖励金额2'],
  [{ minCondition: '-1' }, '满减条件需为正值'],
  [{ captainTotal: '9' }, '奖励金额与红包数量乘以红包金额的值不一致'],
  [{ captainCouponMoney: '2.5', captainTotal: '5', total: '5.3' }, '奖励金额需是偶数'],
  [{ captainCouponNum: '3', captainCouponMoney: '1.5', captainTotal: '4.5', total: '4.8' }, ''],
  [{ total: '10' }, '奖励金额与合计不一致'],
])('%o: %s', (changed, said) => {
  expect(teamFault({ ...form, ...changed })).toBe(said)
})
