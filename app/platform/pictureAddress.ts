const stored = (address: string) => /^(https?:)?\/\//.test(address) || address.startsWith('/upload')

/** The server makes derived pictures of stored ones; a local file or a drawn picture has none. */
function derived(address: string, process: string) {
  if (!stored(address) || address.includes('x-oss-process=')) return address
  return `${address}${address.includes('?') ? '&' : '?'}x-oss-process=${process}`
}

/** Half the size, for lists. */
export const smallPicture = (address: string) => derived(address, 'image/resize,p_50')
/** Soft, as a ground behind other things. */
export const blurredPicture = (address: string) => derived(address, 'image/blur,r_6,s_6')
/** The first second of a stored video as its cover. */
export const videoCover = (address: string) =>
  derived(address, 'video/snapshot,t_1000,f_jpg,w_0,h_0,m_fast')
