import { missing } from '@contract/rules/needs'
import { spaceKinds, type SpaceKind } from '@contract/rules/space'
import type { SpaceDetail } from './reads'

export interface SpaceForm {
  cover: string
  albumName: string
  introduce: string
  jurisdiction: SpaceKind
  question: string
  answer: string
}

export const emptySpace = (): SpaceForm => ({
  cover: '',
  albumName: '',
  introduce: '',
  jurisdiction: 'open',
  question: '',
  answer: '',
})

export const spaceFormOf = (space: SpaceDetail): SpaceForm => ({
  cover: space.cover,
  albumName: space.albumName,
  introduce: space.introduce,
  jurisdiction: space.jurisdiction,
  question: space.question,
  answer: space.answer,
})

/** Only a guarded space has a question. */
export function sentForm({ jurisdiction, question, answer, ...form }: SpaceForm) {
  const isGuarded = jurisdiction === 'guarded'
  return {
    ...form,
    jurisdiction: spaceKinds[jurisdiction],
    question: isGuarded ? question : '',
    answer: isGuarded ? answer : '',
  }
}

const there = 'there'
/** The question and its answer, as far as one of them is missing. */
export const lacksInQuestion = ({ question, answer }: Pick<SpaceForm, 'question' | 'answer'>) =>
  missing('space', { cover: there, name: there, question, answer })

export function lacksIn(form: SpaceForm) {
  const { cover, albumName: name, question, answer } = form
  const isGuarded = form.jurisdiction === 'guarded'
  return missing('space', {
    cover,
    name,
    question: isGuarded ? question : there,
    answer: isGuarded ? answer : there,
  })
}
