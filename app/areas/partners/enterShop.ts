import { openInShop, restartAt } from '@/shell/stack'

/** To the mall home of a shop, with the own one below it. */
export function enterShop(id: string) {
  restartAt('pages/shopMall/index')
  openInShop(id, 'pages/shopMall/index')
}
