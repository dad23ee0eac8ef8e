/** The shell's `screen.ts` for the first look: there are no screens yet, and nothing happens on them. */
export const currentScreen = () => ({})
export const onShow = () => {}
export const onHide = () => {}
