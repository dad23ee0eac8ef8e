/** 1 size charts, 2 after-sale statements: pictures that a shop keeps for many products. */
export function templateKind(type: 1 | 2 = 1) {
  const isChart = type === 1
  return {
    type,
    title: isChart ? '尺码对照表' : '售后说明',
    /** Where a product has its own. */
    field: isChart ? 'specs' : 'statement',
  } as const
}
