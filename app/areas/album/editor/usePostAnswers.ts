import type { Ref } from 'vue'
import type { ProductDraft } from '@/areas/products/draft'
import { onAnswer } from '@/shell/screen'
import type { PostForm } from './postForm'

/** What is chosen for a post on screens of its own. */
export function usePostAnswers(form: Ref<PostForm>, product: Ref<ProductDraft>) {
  onAnswer('pages/essay/label/label', (categories) => (product.value.categories = categories))
  onAnswer('pages/essay/watermark/watermark', (placed) => (form.value.watermarks = placed))
  onAnswer('pages/essay/essayRules', (chosen) => (form.value.visibility = chosen))
  onAnswer('pages/essay/essayTeam', (teams) => {
    // A category belongs to one team.
    if (teams.join() !== form.value.teams.join()) form.value.teamLabel = { id: '', name: '' }
    form.value.teams = teams
  })
  onAnswer('pages/essay/essayTeamLabel', (label) => (form.value.teamLabel = label))
}
