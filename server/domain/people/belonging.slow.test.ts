/*
 * Plays random lives of two people, anna and ben, around a company and its store, and compares the
 * server with a small model after every deed. Each number starts one step through `begin`; `next`
 * picks a person and a deed, the deed acts through `life` and records the same change in
 * `Somebody` and `posts`, and `surprise` sets what the server tells against what `due` derives
 * from the model. A life ends at the first difference or error, with the story told so far as its
 * result. A deed must therefore change the model exactly as the server should change, or later
 * steps report a false fault.
 */
import { expect, test } from 'vitest'
import { faultsInBooks } from '../../../tests/books'
import { companyLife, levels, shops, type Level, type Shop } from '../../../tests/belongings'
import { testServer } from '../../../tests/server'
import { findFault, lots } from '../../../tests/trials'

const server = await testServer()

/** What somebody is to the company and to its store, as both would tell it. */
class Somebody {
  trade: 'buys' | 'sells' | 'partner' | 'expert' | 'staff' | 'store' = 'buys'
  /**
   * Counts only while `trade` is 'partner', so a change of trade need not touch it for prices to
   * be right; `turns` clears it all the same, because a return to 'partner' would revive old
   * entries.
   */
  partnerOf = new Set<Shop>()
  expertOf?: Shop
  /** The company's answer to their wish for its prices. */
  prices: 'unasked' | 'asked' | 'refused' | Level = 'unasked'
  /**
   * The three flags are separate because they answer to different deeds: being barred can be taken
   * back, removal ends when the company adds the person again, and a dismissal outlasts both.
   */
  isBarred = false
  isMember = false
  isRemoved = false
  /** The company’s own card never lets them in again; it may add them. */
  wasDismissed = false
  /** They came through their shop, and bought: the company's, whom they find while they work there. */
  customers = new Set<string>()

  /**
   * Empty while `prices` is 'unasked', 'asked' or 'refused', as these are no keys of `levels`.
   * Callers rely on the empty string being falsy.
   */
  get level() {
    return this.prices in levels ? levels[this.prices as Level] : ''
  }
  /** Whoever sells for a shop sees its prices; the others see them where they were let in. */
  priceAt(shop: Shop) {
    // The order of these checks is the rule. Somebody at level '2.1' who is also the company's
    // partner gets `levels['2.1']`, because the partner's '159' is reached only when no level was
    // granted. Levels say nothing about the store's prices, so for 'store' the whole block is
    // skipped.
    if (shop === 'company') {
      if (this.trade === 'staff') return '159'
      if (this.trade === 'store') return levels['1.1']
      if (this.level) return this.level
    }
    const sells = this.trade === 'partner' && this.partnerOf.has(shop)
    return sells || (this.trade === 'expert' && this.expertOf === shop) ? '159' : ''
  }
  /** Staff are in the team of their company, whether or not they have joined it too. */
  get isThere() {
    // Not the same as `isMember`: staff who never joined are there too, and lose that with their
    // job.
    return this.isMember || this.trade === 'staff'
  }
}

interface Post {
  id: string
  content: string
  by: 'anna' | 'ben'
  isPrivate: boolean
  /** Brought by somebody for their company. */
  forCompany: boolean
}

/** A life beside a company; answers the first thing that somebody sees, changes or gets wrongly. */
async function live(numbers: number[]) {
  const life = await companyLife(server)
  const people = { anna: new Somebody(), ben: new Somebody() }
  const names = ['anna', 'ben'] as const
  const told: string[] = []
  let posts: Post[] = []
  let published = 0
  const { any, one, begin } = lots()

  type Deed = (who: 'anna' | 'ben', is: Somebody) => Promise<string | undefined>
  // Every deed first returns undefined if it can't happen to this person now, without touching
  // server or model. Otherwise it does both changes and returns the words for the story. A new
  // deed must keep to this, since `next` takes undefined as leave to try another.
  const deeds: Record<string, Deed> = {
    async asks(who, is) {
      if (is.trade === 'staff' || !['unasked', 'refused'].includes(is.prices)) return undefined
      await life.asksForPrices(who)
      is.prices = 'asked'
      return 'asks for prices'
    },
    async isLetIn(who, is) {
      if (!['asked', 'refused'].includes(is.prices)) return undefined
      is.prices = one(['2.1', '2.2'])
      await life.decide(who, '2', is.prices)
      return `is let in at ${is.prices}`
    },
    async changesLevel(who, is) {
      if (!is.level) return undefined
      // Moves between the two customer levels only, so a change is certain: '2.1' becomes '2.2'
      // and the reverse.
      is.prices = is.prices === '2.1' ? '2.2' : '2.1'
      await life.decide(who, '2', is.prices)
      return `is moved to ${is.prices}`
    },
    async isRefused(who, is) {
      // A wish that still waits can be refused, and so can a level already granted; the refusal
      // then takes the level away.
      if (!is.level && is.prices !== 'asked') return undefined
      await life.decide(who, '3')
      is.prices = 'refused'
      return 'is refused'
    },
    async becomesPartner(who, is) {
      const shop = one(shops)
      if (!['buys', 'partner'].includes(is.trade) || is.partnerOf.has(shop)) return undefined
      await life.becomesPartner(who, shop)
      is.trade = 'partner'
      is.partnerOf.add(shop)
      return `becomes a partner of the ${shop}`
    },
    async turns(who, is) {
      if (!['partner', 'expert', 'sells'].includes(is.trade)) return undefined
      // Partners and experts become sellers, sellers become partners. The new trade is set first,
      // because the code sent to the server and the words returned are both read from it.
      is.trade = is.trade === 'sells' ? 'partner' : 'sells'
      // Nobody becomes somebody's partner again without asking.
      is.partnerOf.clear()
      await life.turns(who, is.trade === 'sells' ? '1' : '2')
      return is.trade === 'sells' ? 'sells own goods' : 'sells the goods of others'
    },
    async becomesExpert(who, is) {
      if (is.trade !== 'buys' || any(3)) return undefined
      is.expertOf = one(shops)
      await life.becomesExpert(who, is.expertOf)
      is.trade = 'expert'
      return `becomes an expert of the ${is.expertOf}`
    },
    async isHired(who, is) {
      if (is.trade !== 'buys') return undefined
      await life.isHired(who)
      is.trade = 'staff'
      return 'is hired'
    },
    async isDismissed(who, is) {
      if (is.trade !== 'staff') return undefined
      await life.isDismissed(who)
      // Customers are left in place: they count for nothing while the person is not staff, and
      // count again after a new hiring. The granted level in `prices` stays as well.
      Object.assign(is, { trade: 'buys', isMember: false, isRemoved: true, wasDismissed: true })
      posts = posts.filter(({ by }) => by !== who)
      return 'is dismissed'
    },
    async comesBelow(who, is) {
      if (is.trade !== 'buys' && is.trade !== 'sells') return undefined
      await life.comesBelow(who)
      is.trade = 'store'
      return 'becomes a lower store'
    },
    async isReleased(who, is) {
      if (is.trade !== 'store') return undefined
      await life.isReleased(who)
      is.trade = 'sells'
      return 'is a store of their own'
    },
    async sells(who, is) {
      const buyer = who === 'anna' ? 'ben' : 'anna'
      if (is.trade !== 'staff' || !people[buyer].priceAt('company')) return undefined
      if (people[buyer].trade === 'staff') return undefined
      await life.sellsFor(who, buyer)
      // A set, so that a second sale to the same buyer doesn't raise the expected count.
      is.customers.add(buyer)
      return `sells the company’s goods to ${buyer}`
    },
    async joins(who, is) {
      if (is.isThere) return undefined
      // The expected answer is worked out before the card is opened, then held against the
      // server's. After `isAdded` a dismissed person is no longer removed but still
      // `wasDismissed`, so once they leave, the card refuses them.
      is.isMember = !is.isRemoved && !is.wasDismissed && !is.isBarred
      if ((await life.joins(who)) !== is.isMember)
        throw new Error(`the team’s card ${is.isMember ? 'lets nobody' : 'lets them'} in`)
      return 'opens the team’s card'
    },
    async leavesTeam(who, is) {
      if (!is.isMember || is.trade === 'staff') return undefined
      await life.leavesTeam(who)
      // Unlike removal this leaves `isRemoved` alone, so the same person may come back by the card
      // unless something else keeps them out.
      is.isMember = false
      posts = posts.filter(({ by }) => by !== who)
      return 'leaves the team'
    },
    async isRemoved(who, is) {
      if (!is.isMember || is.trade === 'staff') return undefined
      await life.isRemoved(who)
      Object.assign(is, { isMember: false, isRemoved: true })
      posts = posts.filter(({ by }) => by !== who)
      return 'is removed from the team'
    },
    async isAdded(who, is) {
      if (is.isThere) return undefined
      await life.isAdded(who)
      Object.assign(is, { isMember: true, isRemoved: false })
      return 'is added to the team again'
    },
    async publishes(who, is) {
      if (!is.isThere) return undefined
      const isPrivate = !any(2)
      const content = `${who} ${++published}`
      const id = await life.publishes(who, content, isPrivate ? '1' : '0')
      posts.push({ id, content, by: who, isPrivate, forCompany: !is.isMember })
      return `publishes ${content}${isPrivate ? ' for nobody but the team' : ''}`
    },
    async hides(who) {
      const own = posts.filter(({ by }) => by === who)
      if (!own.length) return undefined
      const post = one(own)
      // What was private when it came into the team stays there.
      if (!post.isPrivate) posts = posts.filter((other) => other !== post)
      await life.changes(who, post.id, post.content, '1')
      return `keeps ${post.content} private`
    },
    async isBarred(who, is) {
      await life.bars(who, !is.isBarred)
      is.isBarred = !is.isBarred
      return is.isBarred ? 'is barred' : 'is barred no longer'
    },
    async drawsIn(who, is) {
      if (is.trade === 'staff') return undefined
      // Success is expected exactly when the person is not barred, so two equal values are the
      // fault.
      if ((await life.drawsIn(who)) === is.isBarred)
        throw new Error(`the company ${is.isBarred ? 'is' : 'isn’t'} drawn into their group`)
      return 'makes a group with the company'
    },
  }

  const all = Object.entries(deeds)
  // Derives the full answer from the model alone. Texts of posts are sorted, so their order of
  // publishing doesn't matter. The keys must stand in the order in which `life.has` gives them,
  // because the two are compared as JSON text.
  const due = (is: Somebody): Awaited<ReturnType<typeof life.has>> => ({
    company: is.priceAt('company'),
    store: is.priceAt('store'),
    album: (is.trade === 'store' && levels['1.1']) || is.level || '199',
    changes: is.trade === 'staff',
    team: is.isThere && posts.map(({ content }) => content).toSorted(),
    customers: is.trade === 'staff' ? is.customers.size : 0,
    visitors: is.trade === 'staff' ? is.customers.size : 0,
  })
  async function surprise() {
    // Both are checked after each deed, as what one does can change what the other sees: a post by
    // anna also shows up for ben if he is in the team.
    for (const who of names) {
      const [has, right] = [await life.has(who), due(people[who])].map((had) => JSON.stringify(had))
      if (has !== right) return `${who} has ${has}, and not ${right}`
    }
    return undefined
  }

  async function next(who: 'anna' | 'ben') {
    // Starting at a random place and going round once reaches every deed. From the last but one,
    // for example, the order is `isBarred`, `drawsIn`, then `asks` and so on.
    const from = any(all.length)
    // What can't happen to them now gives way to the next.
    for (const [name, deed] of [...all.slice(from), ...all.slice(0, from)]) {
      // Set before the deed runs, so that an error thrown inside it can be reported with the
      // person and deed it came from.
      doing = `${who} ${name}: `
      const done = await deed(who, people[who])
      if (done) return told.push(`${who} ${done}`)
    }
    return 0
  }
  let doing = ''
  try {
    for (const number of numbers) {
      begin(number)
      await next(one(names))
      const fault = await surprise()
      if (fault) return [...told, fault].join('\n')
    }
  } catch (error) {
    // An error counts as a finding like any other: it is returned with the story before it,
    // instead of being thrown out of the life.
    return [...told, doing + (error as Error).message].join('\n')
  }
  return undefined
}

test('whatever becomes of people around a company, each sees, changes and gets what is theirs', async () => {
  // `SEED` and `ROUNDS` come from the environment; unset, zero or not a number, they give way to
  // no seed and to 8 lives.
  const seed = Number(process.env.SEED) || undefined
  const lives = Number(process.env.ROUNDS) || 8
  expect(await findFault(live, { seed, lives, deeds: 25 })).toBeUndefined()
  // The books are examined once, after all lives, since these share one server and its database.
  expect(await faultsInBooks(server.db)).toEqual([])
}, 600_000)
