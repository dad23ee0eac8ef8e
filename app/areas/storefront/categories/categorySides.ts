import type { ScreenPath } from '@/shell/routes'

/** Written out, because rows of screens are typed by it. */
export type CategorySide = 'album' | 'mall'

/** The album and the mall edit the same tree, each on screens of its own. */
export const categorySides = {
  album: {
    edit: 'pages/essay/label/labelAdd',
    sort: 'pages/essay/label/labelsort',
    nameTaken: '添加失败，已存在该标签',
  },
  mall: {
    edit: 'pages/shopMall/categroup/labelAdd',
    sort: 'pages/shopMall/categroup/labelsort',
    nameTaken: '添加失败，已存在该分类',
  },
} satisfies Record<CategorySide, { edit: ScreenPath; sort: ScreenPath; nameTaken: string }>
