/*
 * Remembers which post, and which comment on it, the keyboard was opened for, so that sending
 * needs only the typed text. `begin` fills that state and opens the line; `send` reads it, posts,
 * closes the line and tells the caller. `begin` therefore has to run before `send`, or the ids go
 * out empty.
 */
import { ref, type Ref } from 'vue'
import type CommentLine from '@/components/CommentLine.vue'
import { request, succeeded } from '@/server/request'
import { toast, whileBusy } from '@/shell/feedback'
import { useSubmitOnce } from '@/shell/submitOnce'

type Keyboard = InstanceType<typeof CommentLine>

/** Comments on a post in its team, on the line above the keyboard; `said` runs once the comment stands. */
export function useTeamComment(
  keyboard: Ref<Keyboard | null>,
  said: (teamProductRecordId: string) => unknown,
) {
  const about = ref({ teamProductRecordId: '', commentsInfoId: '' })
  return {
    /** `commentsInfoId`: the comment that is answered. */
    begin(teamProductRecordId: string, commentsInfoId = '') {
      about.value = { teamProductRecordId, commentsInfoId }
      void keyboard.value!.open(commentsInfoId || teamProductRecordId)
    },
    send: useSubmitOnce(async (content: string) => {
      if (!content.trim()) return toast('请输入内容')
      // Taken before the request is awaited, so `said` hears of the post that was commented on
      // even if `begin` has moved on meanwhile.
      const { teamProductRecordId, commentsInfoId } = about.value
      const type = commentsInfoId ? '2' : '1'
      const wish = { teamProductRecordId, commentsInfoId, type, content } as const
      const reply = await whileBusy(() => request.post('/api/teamApi/addCommentsInfo', wish))
      if (!succeeded(reply)) return
      keyboard.value!.finish()
      toast('评论成功')
      await said(teamProductRecordId)
    }),
  }
}
