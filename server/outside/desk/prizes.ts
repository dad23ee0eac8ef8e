/*
 * Shows the cells of the wheel as one form and saves them together. The fields carry the index of
 * their cell in their names, from name0, points0 and weight0 on, and save puts the cells together
 * again from the same names, so both sides must count alike.
 */
import { html } from 'hono/html'
import { sum } from '@contract/rules/sum'
import { pointPrizes, setPointPrizes } from '../../domain/marketing/points'
import { refuse } from '../../refusal'
import { action, table, type DeskPage } from './parts'

/**
 * Takes whole numbers from 0 to 100000, both ends included; 1.5, -1 and words are refused.
 */
const numberOf = (typed = '') => {
  const value = Number(typed)
  return Number.isInteger(value) && value >= 0 && value <= 100_000
    ? value
    : refuse('积分和权重请填写0到100000的整数')
}

/** The eight cells of the wheel on which points are drawn for. */
export const prizes: DeskPage = {
  path: 'prizes',
  title: '积分抽奖',
  async show(db) {
    const set = await pointPrizes(db)
    // A cell's chance is its weight over this sum: a weight of 5 out of 200 shows as 2.5%.
    const all = sum(set, ({ weight }) => weight)
    const field = (name: string, label: string, value: string | number) =>
      html`<input name="${name}" value="${value}" aria-label="${label}" required maxlength="20" />`
    const rows = set.map(({ name, points, weight }, n) => [
      n + 1,
      field(`name${n}`, `第${n + 1}格奖品`, name),
      field(`points${n}`, `第${n + 1}格积分`, points),
      field(`weight${n}`, `第${n + 1}格权重`, weight),
      `${((weight / all) * 100).toFixed(1)}%`,
    ])
    const inside = table(['位置', '奖品', '送积分', '权重', '中奖率'], rows)
    return action('prizes', 'save', '保存', {}, { main: true, inside })
  },
  actions: {
    async save(db, form) {
      // The cells are read and checked before anything is written, so a refusal in the last one
      // leaves the stored prizes as they were.
      const cells = Array.from({ length: 8 }, (_, n) => ({
        name: form[`name${n}`]?.trim() || refuse('请填写奖品名称'),
        points: numberOf(form[`points${n}`]),
        weight: numberOf(form[`weight${n}`]),
      }))
      await setPointPrizes(db, cells)
      return '奖品已保存'
    },
  },
}
