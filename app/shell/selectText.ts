/** `@focus="selectText"`: what is typed takes the place of the amount that stood there. */
export const selectText = (event: Event) => (event.target as HTMLInputElement).select()
