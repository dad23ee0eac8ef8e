/** The rows of all subjects; `areas/routes.ts` declares them. */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface Table {}

export type ScreenPath = Table extends { rows: infer Rows } ? keyof Rows & string : never
