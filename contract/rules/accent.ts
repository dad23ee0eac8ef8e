/** The one colour for what matters, where no style sheet reaches: on drawn pictures, maps and pages outside the app. */
export const accent = '#de350b'
