/** Who may see a post, with the codes of the wire and the tables. */
export const audienceKinds = {
  everybody: '0',
  /** Its author alone. */
  nobody: '1',
  /** Only the chosen fans. */
  only: '2',
  /** All fans but the chosen. */
  except: '3',
} as const
export type AudienceKind = keyof typeof audienceKinds
export type AudienceCode = (typeof audienceKinds)[AudienceKind]

/** Whether a choice names fans. */
export const choosesFans: Record<AudienceKind, boolean> = {
  everybody: false,
  nobody: false,
  only: true,
  except: true,
}
