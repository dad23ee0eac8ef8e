/** What notices are about, with the codes by which screens tell them apart on the wire. */
export const noticeKinds = {
  order: '',
  news: '',
  partnerApplied: '12',
  partnerAdmitted: '13',
  partnerRefused: '14',
  agentApplied: '15',
} as const
export type NoticeKind = keyof typeof noticeKinds
