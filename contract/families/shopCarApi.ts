import { id, int, list, oneOf, optional, record, text } from '../fields'
import { postJson } from '../operation'

export const shopCarApi = {
  /** Sizes of posts into the album's cart, on top of what lies there; packs are counted, not pieces. */
  insertShopCar: postJson(
    {
      list: list(
        record({
          /** The post. */
          productId: id,
          color: text(50),
          size: text(50),
          /** "2" a pack; a single size may bear the same name. */
          sizeType: optional(oneOf('1', '2')),
          num: int(1, 100_000),
        }),
        500,
      ),
    },
    undefined,
    { once: true },
  ),
}
