/*
 * Turns a screen, with its query and shop, into the question for what was shared there. The path
 * picks the kind and whether the id comes from the query or is the shop; paths that invite to sell
 * ask for the shop's front. An unknown path or an empty id gives undefined.
 */
import type { shareApi } from '@contract/families/shareApi'
import type { Received } from '@contract/fields'
import type { LeftScreen } from '@/shell/stack'

type Wish = Received<typeof shareApi.doGetShared.fields>

/** Screens that invite to sell for a shop, and as what. */
export const invitedAs: Partial<Record<string, string>> = {
  'pages/shopMall/wantjoin': '合伙人',
  'pages/shopMall/tojoin': '合伙人',
  'pages/shopMall/person/intelligent/joinpartner': '达人',
}

/** The question behind a shared link, by the screen that it opens; none where only its owner may look. */
export function sharedBy(asked?: Pick<LeftScreen, 'path' | 'query' | 'shop'>): Wish | undefined {
  if (!asked) return undefined
  const { path, shop } = asked
  const {
    id = '',
    name,
    photoid = '',
    key = '',
  } = asked.query as Record<string, string | undefined>
  // Built anew on each call, because its rows hold the values of this very screen.
  const kinds: Partial<Record<string, [Wish['kind'], id: string, category?: string]>> = {
    'pages/home/detail': ['goods', id],
    'pages/shopMall/cheap/pro_detail': ['goods', id],
    'pages/home/others': ['album', id],
    'pages/home/classify': ['album', id, name],
    'pages/shopMall/index': ['front', shop],
    'pages/shopMall/cheap/index': ['offers', shop],
    'pages/shopMall/chatwith/otherStore': ['front', id],
    'pages/shopMall/person/ranking': ['ranking', shop],
    'pages/shopMall/categroup/index': ['front', shop],
    'pages/shopMall/categroup/catemain': ['front', shop, name],
    'pages/share/list': ['list', id],
    'pages/home/otherSpace': ['space', photoid],
    'pages/share/joinGroup': ['group', id],
    'pages/share/joinTeam': ['team', id],
  }
  // 'pages/home/classify' with id '7' and name 'A' gives kind 'album', id '7' and category 'A';
  // rows without a category get an empty one.
  const [kind, of, category = ''] = kinds[path] ?? (invitedAs[path] ? ['front', shop] : [])
  return kind && of ? { kind, id: String(of), category, key } : undefined
}
