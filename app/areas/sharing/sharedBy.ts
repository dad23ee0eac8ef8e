import type { LeftScreen } from '@/shell/stack'

interface Wish {
  kind: 'goods' | 'front' | 'album' | 'list' | 'group'
  id: string
}

/** What a shared link has asked for by the screen that it opens; nothing where only its owner may look. */
export function sharedBy(asked?: Pick<LeftScreen, 'path' | 'query' | 'shop'>): Wish | undefined {
  if (!asked) return undefined
  const { path, shop } = asked
  const id = String(asked.query.id ?? '')
  const kinds: Partial<Record<string, [Wish['kind'], string]>> = {
    'pages/home/detail': ['goods', id],
    'pages/shopMall/cheap/pro_detail': ['goods', id],
    'pages/home/others': ['album', id],
    'pages/home/classify': ['album', id],
    'pages/shopMall/index': ['front', shop],
    'pages/shopMall/cheap/index': ['front', shop],
    'pages/shopMall/person/ranking': ['front', shop],
    'pages/shopMall/categroup/index': ['front', shop],
    'pages/shopMall/categroup/catemain': ['front', shop],
    'pages/share/list': ['list', id],
    'pages/share/joinGroup': ['group', id],
  }
  const [kind, of] = kinds[path] ?? []
  return kind && of ? { kind, id: of } : undefined
}
