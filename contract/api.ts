import type { Sent } from './fields'
import type { Families } from './families'
import type { Operation, Sheet, Verb } from './operation'

/** Every operation of a verb by its path, for the app's request service. */
type PathsOf<V extends Verb> = {
  [F in keyof Families]: {
    [O in keyof Families[F]]: Families[F][O] extends Operation<V, any, any, any, any>
      ? `/api/${F & string}/${O & string}`
      : never
  }[keyof Families[F]]
}[keyof Families]

export type GetPath = PathsOf<'get'>
export type PostPath = PathsOf<'post'>
export type PostJsonPath = PathsOf<'postJson'>
export type ApiPath = GetPath | PostPath | PostJsonPath

type OperationAt<P extends ApiPath> = P extends `/api/${infer F}/${infer O}`
  ? F extends keyof Families
    ? O extends keyof Families[F]
      ? Families[F][O]
      : never
    : never
  : never

/** The fields that the operation at a path takes. */
export type SentTo<P extends ApiPath> =
  OperationAt<P> extends Operation<any, infer F, any, any, any> ? Sent<F> : never
/** The type of `data` in the reply. */
export type AnswerOf<P extends ApiPath> =
  OperationAt<P> extends Operation<any, any, infer A, any, any> ? A : never

/** The operations that answer a spreadsheet, for `downloadExport`. */
export type SheetPath = { [P in GetPath]: AnswerOf<P> extends Sheet ? P : never }[GetPath]

/** The operations of a family that are done `once`, and those whose wishes they forget. */
type Made<F> = {
  [O in keyof F]: F[O] extends Operation<any, any, any, true, any> ? O : never
}[keyof F]
type Forgotten<F> = {
  [O in keyof F]: F[O] extends Operation<any, any, any, any, infer N> ? N : never
}[keyof F]
type MadeAnywhere = { [F in keyof Families]: `${F}/${Made<Families[F]> & string}` }[keyof Families]

type None<N extends never> = N
/** A name in `forgets` that no operation has which is done `once` stops the compiler here. */
export type Misnamed = None<
  {
    [F in keyof Families]: Exclude<Forgotten<Families[F]>, Made<Families[F]> | MadeAnywhere>
  }[keyof Families]
>
