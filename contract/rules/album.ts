/** The media of a post, with the codes of the wire. */
export const postMedia = { pictures: 0, film: 1 } as const
export type MediaCode = (typeof postMedia)[keyof typeof postMedia]

/** The tabs of an album, and what a filter leaves of it; all with the codes of the wire. */
export const postTabs = { all: '0', recent: '1', films: '2', pictures: '3' } as const
export const shownMedia = { all: '0', pictures: '1', films: '2' } as const
export const shownPeriods = { all: '0', week: '1', month: '2' } as const

/** The last days that a period holds; none for all of them. */
export const daysOfPeriod: Record<keyof typeof shownPeriods, number | undefined> = {
  all: undefined,
  week: 7,
  month: 30,
}

/** How the values of a fact stand: as chips, as text, or as links to categories. */
export const factKinds = { chips: '1', text: '2', categories: '3' } as const

/** Something new said of a post, or an answer to a comment; with the codes of the wire. */
export const remarkKinds = { comment: '3', answer: '2' } as const

/** A post or a product comes among the favourites, or leaves them; with the codes of the wire. */
export const markings = { add: '1', remove: '2' } as const

/** A group of categories, or a category, as links name them. */
export const categoryLevels = { group: 1, category: 2 } as const
