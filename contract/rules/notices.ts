/** The lists of notices, with the codes of the wire. Those of orders are read once they were listed. */
export const noticeLists = { system: '1', orders: '2' } as const

/** The kinds of notices, with the codes by which the wire tells some of them apart. */
export const noticeKinds = {
  order: '',
  news: '',
  partnerApplied: '12',
  partnerAdmitted: '13',
  partnerRefused: '14',
  agentApplied: '15',
} as const
export type NoticeKind = keyof typeof noticeKinds
