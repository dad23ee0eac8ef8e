export const productAlbumApi = {}
