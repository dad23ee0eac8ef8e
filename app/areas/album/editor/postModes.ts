export type PostMode = 'new' | 'edit' | 'copy' | 'share' | 'sync'

/** Somebody's post is edited by its owner, and copied by others; one with a mark-up can be shared at once. */
export function modeOf(query: { isMe: boolean; raise?: number; isTeam?: 1 }): PostMode {
  if (query.isTeam) return 'sync'
  if (query.isMe) return 'edit'
  return query.raise === undefined ? 'copy' : 'share'
}

interface ModeRow {
  /** Its last buttons; `shares` shows the new post's share window in place of going back. */
  buttons: { text: string; shares?: true }[]
  done: string
  icon?: 'success'
  /** The words that ask for colours and sizes, before the rows that need them open. */
  first: { sizes: string; sized: string }
}

const ofOld = { sizes: '请先添加商品信息以及颜色选项', sized: '请先添加商品信息' }
const toAlbum = { text: '转存至相册' }

export const postModes: Record<PostMode, ModeRow> = {
  new: {
    buttons: [{ text: '发布' }],
    done: '发布成功',
    first: { sizes: '请先添加颜色选项', sized: '请先添加尺码' },
  },
  edit: { buttons: [{ text: '保存' }], done: '编辑成功', first: ofOld },
  copy: { buttons: [toAlbum], done: '已保存', first: ofOld },
  share: {
    buttons: [toAlbum, { text: '一键分享', shares: true }],
    done: '已保存',
    first: ofOld,
  },
  sync: { buttons: [{ text: '同步至团队' }], done: '同步成功', icon: 'success', first: ofOld },
}
