/** 1 size charts, 2 after-sale statements: pictures that a shop keeps for many products. */
export function templateKind(type: string | number | undefined) {
  const isChart = String(type ?? 1) !== '2'
  return {
    type: isChart ? 1 : 2,
    title: isChart ? '尺码对照表' : '售后说明',
    /** Where a product has its own. */
    field: isChart ? 'specs' : 'statement',
  } as const
}
