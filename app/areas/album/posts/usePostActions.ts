import { markings } from '@contract/rules/album'
import { shelfStates, type ShelfState } from '@contract/rules/shelf'
import '../events'
import type { Post } from './reads'
import { copyText } from '@/platform/clipboard'
import { emitEvent } from '@/shell/events'
import { ask, askDeletion, toast, whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { savaImg, savaVideo } from '@/session/album'
import { request, succeeded } from '@/server/request'
import { useSharePost } from './useSharePost'

/** What somebody shows to few isn't for others to publish; a copy may go into their own album. */
const mayShare = ({ isMe, jurisdiction }: Pick<Post, 'isMe' | 'jurisdiction'>) =>
  isMe || jurisdiction === 'everybody'
export const sharingWord = (post: Parameters<typeof mayShare>[0]) =>
  mayShare(post) ? '一键分享' : '转存至相册'

interface Host {
  /** The words that follow a deed; without any it shows by itself. */
  topped?: string
  takenDown?: string
  deleted?: string
  favourite?: readonly [added: string, removed: string]
  /** The text of a film is copied too. */
  copiesFilmText?: true
  /** The editor leads back at once. */
  edits?: 'back'
  syncs?: 'backToCards'
}
const changed = '修改成功'
const hosts = {
  ownAlbum: {},
  detail: { topped: changed, takenDown: changed, deleted: '删除成功', edits: 'back' },
  category: { topped: changed, edits: 'back' },
  cards: {
    topped: changed,
    favourite: ['收藏成功', '取消收藏'],
    copiesFilmText: true,
    syncs: 'backToCards',
  },
} as const satisfies Record<string, Host>

interface Options {
  /** The post was taken off the shelf or deleted: the host takes it out of its list, or closes. */
  onGone?: (post: Post) => void
}

/**
 * What the buttons of a post do, in a list and on its own screen. They change the `post` that they
 * are given, and tell the own album.
 */
export function usePostActions(name: keyof typeof hosts, { onGone }: Options = {}) {
  const host: Host = hosts[name]
  const { openScreen } = useScreen()
  const { sharePost } = useSharePost()

  /** One tap at a time for each button of a post. */
  const running = new Set<string>()
  const action = (deed: string, run: (post: Post) => Promise<unknown>) => async (post: Post) => {
    const key = deed + post.id
    if (running.has(key)) return
    running.add(key)
    await run(post).finally(() => running.delete(key))
  }

  const setState = ({ id }: Post, word: ShelfState) => {
    const fields = { id, state: shelfStates[word] }
    return whileBusy(() => request.post('/api/productAlbumApi/updateAlbumState', fields))
  }

  function leave(post: Post, said?: string, icon?: 'success') {
    if (said) toast(said, { icon })
    emitEvent('albumChanged', { what: 'gone', id: post.id })
    onGone?.(post)
  }

  /** Shown at once, and taken back when it wasn't done. */
  async function flip(
    post: Post,
    field: 'isLike' | 'isCollection',
    send: (on: boolean) => ReturnType<typeof request.post>,
  ) {
    const on = !post[field]
    post[field] = on
    const done = succeeded(await send(on))
    if (!done) post[field] = !on
    return done
  }

  return {
    like: action('like', (post) =>
      flip(post, 'isLike', (on) =>
        request.get('/api/productAlbumApi/updateProductLike', {
          productId: post.id,
          isLike: on ? '1' : '0',
        }),
      ),
    ),
    favourite: action('favourite', async (post) => {
      const done = await flip(post, 'isCollection', (on) =>
        request.post('/api/productAlbumApi/collection', {
          productId: post.id,
          type: on ? markings.add : markings.remove,
        }),
      )
      if (!done) return
      emitEvent('postMarked', { id: post.id, isCollection: post.isCollection })
      if (host.favourite) toast(host.favourite[post.isCollection ? 0 : 1])
    }),
    /** Pictures or film onto the phone, the text into the clipboard. */
    save: action('save', ({ content, albumType, imageList, video }) =>
      whileBusy(async () => {
        const film = albumType === 'film'
        if (!film || host.copiesFilmText) await copyText(content)
        await (film ? savaVideo(video) : savaImg(imageList))
      }, '保存中'),
    ),
    /** To the top of the album, or back to its place; one that was off the shelf comes back. */
    top: action('top', async (post) => {
      const state = post.state === 'on' ? 'pinned' : 'on'
      if (!succeeded(await setState(post, state))) return
      post.state = state
      if (host.topped) toast(host.topped, { icon: 'success' })
      emitEvent('albumChanged', { what: 'posts' })
    }),
    takeDown: action('takeDown', async (post) => {
      const question = '下架后将不再显示在动态中,下架后可在个人中心的"下架商品"中再次上架'
      if (!(await ask(question)) || !succeeded(await setState(post, 'off'))) return
      leave(post, host.takenDown, 'success')
    }),
    remove: action('remove', async (post) => {
      if (!(await askDeletion('确定要删除这条动态吗'))) return
      const { id } = post
      const reply = await whileBusy(() =>
        request.post('/api/productAlbumApi/deleteProductAlbum', { id }),
      )
      if (succeeded(reply)) leave(post, host.deleted)
    }),
    edit({ id, isMe }: Post) {
      openScreen('pages/essay/redactEssay', { id, isMe, types: host.edits })
    },
    /** Into teams: an own post itself, a copy of somebody else's. */
    sync({ id, isMe }: Post) {
      openScreen('pages/essay/redactEssay', { id, isMe, isTeam: 1, types: host.syncs })
    },
    /** An own post goes out; somebody else's becomes one's own first. */
    share: action('share', async (post) => {
      if (post.isMe) return sharePost(post)
      const outwards = mayShare(post) && ({ raise: 0, share: true } as const)
      openScreen('pages/essay/redactEssay', { id: post.id, isMe: false, ...outwards })
    }),
  }
}
