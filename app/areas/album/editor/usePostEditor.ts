import { computed } from 'vue'
import type { PostEditRecord } from '@contract/families/productAlbumApi'
import { needs } from '@contract/rules/needs'
import '../events'
import { newDraftId } from '@/server/merging'
import type { ProductDraft } from '@/areas/products/draft'
import { useOthersWork } from '@/areas/products/useOthersWork'
import { useOwnProduct } from '@/areas/products/useProduct'
import { writeLog } from '@/platform/log'
import { isOvertaken } from '@/server/overtaken'
import { useReading } from '@/server/reading'
import { request, succeeded } from '@/server/request'
import { account } from '@/session/account'
import { askBeforeLoss } from '@/shell/changes'
import { emitEvent } from '@/shell/events'
import { toast, whileBusy } from '@/shell/feedback'
import { pointOut } from '@/shell/gap'
import { useDraft, useScreen } from '@/shell/screen'
import { useSubmitOnce } from '@/shell/submitOnce'
import { useSharePost } from '../posts/useSharePost'
import { readPost } from '../posts/reads'
import {
  buildPostForm,
  emptyPostForm,
  newProduct,
  postFormOf,
  draftOfPost,
  postFacts,
  type PostForm,
} from './postForm'
import { postModes, type PostMode } from './postModes'
import { postRows } from './postRows'
import { usePostAnswers } from './usePostAnswers'
import { usePostMedia, type PostMedia } from './usePostMedia'
import { usePostWatermarks } from './usePostWatermarks'
import { chosenNames, lastVisibility } from './visibility'
import { useMallListing } from '../posts/useMallListing'

/** The opening of an editor stays as long as it is there. */
export interface PostOpening {
  mode: PostMode
  /** The post that is edited or copied. */
  id?: string
  /** Yuan on top of its prices. */
  raise?: number
  /** Whoever gets the link must see it. */
  share?: boolean
  /** An edit leads back at once, or on to the mall; otherwise it stays open. */
  types?: 'back' | 'backToCards' | 'mall'
  type?: 'pictures' | 'film'
  images?: string[]
  /** Set where the editor asks for them. */
  facts?: PostForm['facts']
  teamId?: string
  spaceId?: string
}

const unpublished = { lost: '发布失败，请检查您的网络环境' }

/** Whom the last post was for, as one tap for this one; none where whoever gets its link must see it. */
function useLastVisibility(share = false) {
  const { data: last, load } = useReading((options) =>
    request.get('/api/productAlbumApi/doGetGroupHistory2', {}, options),
  )
  void load({ quiet: true })
  return computed(() => {
    const choice = last.value && !share ? lastVisibility(last.value) : undefined
    // Its groups may have gone since, and a post for nobody is no help.
    return choice && chosenNames(choice) ? choice : undefined
  })
}

/** The first thing that a post lacks. */
function findGap(
  { isVideo, content }: PostForm,
  { colours, sizes }: ProductDraft,
  { grid, film }: ReturnType<typeof usePostMedia>,
) {
  if (!content.trim()) return { text: needs.product.content, field: 'content' }
  if (!isVideo && !grid.count.value) return { text: needs.product.images, field: 'images' }
  if (isVideo && !film.value.video) return { text: '请上传视频', field: 'film' }
  if (colours.length && !sizes.length) return { text: '请填写尺码', field: 'sizes' }
  return undefined
}

export function usePostEditor(opening: PostOpening) {
  const { mode, id = '' } = opening
  const product = useOwnProduct(newProduct)
  const form = useDraft<PostForm>('form', () => ({
    ...emptyPostForm(opening.type === 'film'),
    facts: opening.facts,
  }))
  form.value.draftId ||= newDraftId()
  const media = usePostMedia(opening.images)
  const marks = usePostWatermarks()
  usePostAnswers(form, product)
  const { closeSaying, closeScreen, openScreen } = useScreen()

  const { failed, load: read } = useReading(() =>
    request.get('/api/productAlbumApi/jumpUpdateProductAlbum', {
      productAlbumId: id,
      addPrice: Math.trunc(opening.raise ?? 0),
    }),
  )
  /** An old post isn't there yet: an empty form would publish another one. */
  const loaded = useDraft('loaded', mode === 'new')
  const lastChoice = useLastVisibility(opening.share)

  const described = computed(() => {
    const { isVideo, content } = form.value
    const shown = isVideo ? media.film.value.video : media.grid.count.value
    return Boolean(content.trim() && shown)
  })
  const rows = computed(() =>
    postRows(product.value, mode, {
      described: mode !== 'new' || described.value,
      isVideo: form.value.isVideo,
    }),
  )

  /** Typed work: it would be sent now, and is lost with the screen. */
  const work = () =>
    JSON.stringify([
      buildPostForm('edit', form.value, media.shown(), product.value),
      form.value.teams,
      form.value.teamLabel,
    ])
  const untouched = useDraft('untouched', '')
  untouched.value ||= work()

  /** An own post goes into teams itself, so nothing of it is asked for. */
  const goesItself = useDraft('goesItself', false)
  const openTeams = () => openScreen('pages/essay/essayTeam', { chosen: form.value.teams })

  const { take, takeOthers } = useOthersWork({
    product,
    form,
    media,
    read,
    partsOf: (record: PostEditRecord, before: PostForm) => ({
      product: draftOfPost(record, mode === 'edit'),
      form: postFormOf(record, before),
      media: { images: record.imageList, video: record.video, taskId: '' },
    }),
    factsOf: postFacts,
    onTake(record) {
      marks.load(record)
      goesItself.value = mode === 'sync' && record.createUserId === account().userId
      loaded.value = true
      untouched.value = work()
    },
  })
  async function load() {
    const record = await read()
    if (record) take(record)
  }

  /**
   * The copy that was made to be shared; from then on every button shares it again, with what was changed
   * since.
   */
  const made = useDraft('made', '')
  const { sharePostWith } = useSharePost()

  const gap = computed(() =>
    goesItself.value ? undefined : findGap(form.value, product.value, media),
  )
  async function send(shares = false) {
    if (made.value && work() === untouched.value) return sharePostWith(made.value)
    if (gap.value) return pointOut(gap.value.text, gap.value.field)
    if (mode === 'sync' && !form.value.teams.length) return openTeams()
    const settled = await media.settled()
    if (!settled) return
    const stored = marks.under(form.value.watermarks, settled)
    return mode === 'edit' ? saveEdit(stored) : publish(stored, shares || Boolean(made.value))
  }

  async function publish(stored: PostMedia, shares: boolean) {
    const { teams, teamLabel } = form.value
    writeLog('进入上传接口')
    const sent = {
      ...buildPostForm(mode === 'new' ? 'new' : 'copy', form.value, stored, product.value),
      draftId: form.value.draftId,
      ...(id && { sourceProductId: id }),
      teamIds: opening.teamId ? [opening.teamId] : teams,
      ...(teamLabel.id && { teamLabelId: teamLabel.id }),
      ...(opening.spaceId && { spaceAlbumId: opening.spaceId }),
    }
    const reply = await request.postJson('/api/productAlbumApi/addProduct', sent, unpublished)
    writeLog('完成上传接口')
    if (!succeeded(reply)) return
    untouched.value = work()
    emitEvent('albumChanged', { what: 'posts' })
    if (shares) {
      made.value = reply.data.productId
      return sharePostWith(made.value)
    }
    return finish()
  }

  async function saveEdit(stored: PostMedia) {
    const sent = { ...buildPostForm('edit', form.value, stored, product.value), id }
    const reply = await request.postJson('/api/productAlbumApi/editProduct', sent, unpublished)
    if (isOvertaken(reply)) await takeOthers()
    if (!succeeded(reply)) return
    untouched.value = work()
    emitEvent('albumChanged', { what: 'edited', post: readPost(reply.data) })
    if (opening.types === 'back' || opening.types === 'backToCards') return finish()
    toast(postModes.edit.done)
    // The next save begins with what is there now: new sizes have their stock, pictures their marks.
    await load()
    if (opening.types === 'mall' && !(await mall.open(id)))
      toast('需要填写商品信息，颜色，单码，吊牌价')
  }
  function finish() {
    const { done, icon } = postModes[mode]
    return closeSaying(done, { icon })
  }
  /** A post that is complete now goes on to the mall front. */
  const mall = useMallListing('editor', { onListed: closeScreen })

  askBeforeLoss(work, () => untouched.value, '内容还没有保存，确定离开吗？')
  if (!loaded.value) void load()

  return {
    product,
    rows,
    form,
    media,
    originals: marks.originals,
    loaded,
    failed,
    load,
    lastChoice,
    mall,
    goesItself,
    openTeams,
    gap,
    save: useSubmitOnce((shares?: boolean) => whileBusy(() => send(shares), '发布中')),
  }
}
