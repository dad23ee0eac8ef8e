import type { Post } from './posts/reads'
import '@/shell/events'

declare module '@/shell/events' {
  interface AppEvents {
    /** Tells the album's lists; its `head` alone has the counts, too. */
    albumChanged:
      | { what: 'gone'; id: string }
      | { what: 'edited'; post: Post }
      /** Many posts, or new ones. */
      | { what: 'posts' | 'head' }
    /** A post came among the favourites, or left them. */
    postMarked: Pick<Post, 'id' | 'isCollection'>
  }
}
