/** Nobody types any more: the keyboard goes, and the field puts its text in order. */
export const leaveField = () => (document.activeElement as HTMLElement | null)?.blur?.()
