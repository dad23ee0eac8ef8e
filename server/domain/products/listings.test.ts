import { eq, sql } from 'drizzle-orm'
import { expect, test } from 'vitest'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'

const { people, db, concurrent } = await testServer()
const { transaction } = await import('../../db/transaction')
const { product } = await import('../../db/schema')
const { refreshListings } = await import('./listings')

const figures = async (shop: Person) => {
  const { data } = await shop.post('/api/shoppingMall/doGetShopNewTop', { userId: shop.id })
  const sizes = await shop.get('/api/labelApi/doGetShopSize', { userId: shop.id })
  return { all: data.all, new: data.new, sizes: sizes.data.list.join() }
}
const turn = (owner: Person, shopProId: string, state: '0' | '1' | '2') =>
  owner.post('/api/shoppingMall/updateProductState', { shopProId, state })
const sell = (partner: Person, shopProId: string) =>
  partner.post('/api/shoppingMall/addAgentProduct', { shopProId })

test('what a supplier takes off the shelf is no longer counted for a partner either', async () => {
  const { supplier, partner } = await people({
    supplier: { products: 2 },
    partner: { account: { shopType: '2' }, partnerOf: ['supplier'] },
  })
  const [one, two] = supplier.products
  await sell(partner, one!.id)
  expect(await figures(partner)).toEqual({ all: 1, new: 1, sizes: 'S,M' })
  await turn(supplier, one!.id, '0')
  expect(await figures(partner)).toEqual({ all: 0, new: 0, sizes: '' })
  expect(await figures(supplier)).toEqual({ all: 1, new: 1, sizes: 'S,M' })
  await turn(supplier, one!.id, '2')
  await turn(supplier, two!.id, '2')
  expect(await figures(partner)).toEqual({ all: 1, new: 1, sizes: 'S,M' })
  expect(await figures(supplier)).toEqual({ all: 2, new: 2, sizes: 'S,M' })
})

// The embedded database runs one transaction at a time.
test.skipIf(!concurrent)(
  'a partner who begins to sell hears of a product on its way out',
  async () => {
    const { supplier, partner } = await people({
      supplier: { products: 1 },
      partner: { account: { shopType: '2' }, partnerOf: ['supplier'] },
    })
    const { id } = supplier.products[0]!
    const standing = sql`(select from pg_stat_activity
      where datname = current_database() and wait_event_type = 'Lock') standing`
    let selling: Promise<unknown> | undefined
    let sold = false
    await transaction(db, async (tx) => {
      await tx.update(product).set({ state: '0' }).where(eq(product.id, id))
      await refreshListings(tx, [{ id }])
      selling ??= sell(partner, id).finally(() => (sold = true))
      // Until it stands at the lock, or has passed without one.
      await expect.poll(async () => sold || (await db.$count(standing)) > 0).toBe(true)
    })
    await selling
    expect((await figures(partner)).all).toBe(0)
  },
)

test('lists and counts agree with the products, whatever is done at once', async () => {
  const wish = { account: { shopType: '2' }, partnerOf: ['supplier'] }
  const made = await people({ supplier: { products: 6 }, a: wish, b: wish, c: wish })
  const { supplier, a, b, c } = made
  const shelve = supplier.products.flatMap(({ id }) =>
    (['0', '1', '0', '2'] as const).map((state) => () => turn(supplier, id, state)),
  )
  const take = [a, b, c].flatMap((who) =>
    supplier.products.map(
      ({ id }) =>
        () =>
          sell(who, id),
    ),
  )
  const acts = shelve.flatMap((act, n) => [act, ...take.slice(n, n + 1)])
  await Promise.all(acts.map((act) => act()))

  const wrong = await db.execute(sql`
    with shown as (
      select own.id, own.owner_id,
        case when source.state > '0' and source.deleted_time is null then own.state else '0' end as state
      from product own
        join product source on source.id = coalesce(nullif(own.source_product_id, ''), own.id)
      where own.deleted_time is null
    )
    select id from shown full join listing on product_id = id and listing.state = shown.state
    where id is null or product_id is null
    union all select shop_id from (
      select shop_id, sum(products) as counted from shop_day where day = '' group by shop_id
    ) kept where counted <> (select count(*) from shown where owner_id = shop_id and state > '0')`)
  expect((wrong as unknown as { rows: unknown[] }).rows).toEqual([])
})
