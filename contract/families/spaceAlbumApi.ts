export const spaceAlbumApi = {}
