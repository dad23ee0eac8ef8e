import {
  degrees,
  id,
  list,
  me,
  mobile,
  needed,
  oneOf,
  optional,
  paging,
  picture,
  record,
  text,
  texts,
  time,
} from '../fields'
import { answers, get, post, postJson } from '../operation'
import type { MapRightCode, RankLetter } from '../rules/goodsMap'

/** The viewer of a company's map on this phone; no account of the app. */
export interface RegionSession {
  regionUserId: string
  phone: string
  companyId: string
  company: string
  jurisdiction: MapRightCode
  /** There is a password to sign in with. */
  isPwd: boolean
}

/** A company that a phone may sign in to. */
export interface RegionCompany {
  companyId: string
  company: string
}

/** A dealer's store ("1") or a person who may look at them ("2"); what only the other has is "". */
export interface RegionUser {
  id: string
  type: '1' | '2'
  name: string
  phone: string
  startTime: string
  endTime: string
  /** "2" is stopped. */
  state: '1' | '2'
  shopName: string
  address: string
  longitude: number
  latitude: number
  image: string
  rank: RankLetter | ''
  rankDetail: string
  rankUnit: string
  /** In kilometres. */
  rankDiameter: string
  label: string
  jurisdiction: MapRightCode | ''
  provinces: string
}

export interface RegionRank {
  rank: RankLetter
  /** From so many on, in units that the company has agreed. */
  detail: string
  unit: string
  /** In kilometres. */
  diameter: string
}

const phone = text(11)
const period = { startTime: optional(time), endTime: optional(time) }
/** A store has the second line, a person the third. */
const entry = {
  type: oneOf('1', '2'),
  name: text(30),
  phone,
  ...period,
  shopName: text(50),
  address: text(200),
  longitude: optional(degrees),
  latitude: optional(degrees),
  image: picture(),
  rank: text(1),
  label: text(20),
  jurisdiction: optional(oneOf('1', '2')),
  provinces: texts(40),
}

/**
 * The company, what one may do and which provinces one sees are those of the phone's sign-in to the map:
 * the app can't send them.
 */
export const regionUserApi = {
  doGetUserListByPhone: get({ phone: mobile }, answers<{ list: RegionCompany[] }>(), {
    hourly: 200,
  }),
  /** By password ("1") or by a code ("2"); without a company to the one that the phone belongs to. */
  login: post(
    {
      phone: mobile,
      password: text(64),
      code: text(6),
      loginType: oneOf('1', '2'),
      companyId: optional(id),
    },
    answers<RegionSession>(),
    { reads: true },
  ),
  /** Goes on with the sign-in that this phone has had there. */
  doGetUserDetailByPhone: get({ phone: mobile, companyId: id }, answers<{ user: RegionSession }>()),
  updatePassword: post({ phone, oldPwd: text(64), newPwd: text(64) }, undefined, { reads: true }),

  /** The newest first. */
  doGetUserList: get(
    {
      type: oneOf('1', '2'),
      state: optional(oneOf('1', '2')),
      rank: text(1),
      queryKey: text(50),
      ...paging,
    },
    answers<{ list: RegionUser[] }>(),
  ),
  doGetUserDetail: get({ id }, answers<{ user: RegionUser }>(), {
    moving: ['rankDetail', 'rankUnit', 'rankDiameter'],
  }),
  addRegionUser: post(entry, undefined, { once: true }),
  /** Whoever was stopped goes on. */
  updateRegionUser: post({ id, ...entry }, undefined, { edits: 'doGetUserDetail' }),
  updateImage: post({ id, image: picture() }),
  updateTime: post({ id, startTime: time, endTime: time }, undefined, { edits: 'doGetUserDetail' }),
  updateState: post({ id, state: oneOf('1', '2') }),
  deletedById: post({ id, operatorId: me }, undefined, { forgets: 'addRegionUser' }),

  updateCompany: post({ userId: me, company: text(50) }),
  doGetLabel: get({}, answers<{ list: { label: string }[] }>()),
  addLabel: post({ label: needed(20, '请输入标签') }),
  /** From A to F. */
  doGetRank: get({}, answers<{ list: RegionRank[] }>()),
  updateRegionRank: postJson({
    list: list(record({ rank: text(1), detail: text(10), diameter: text(10) }), 6),
  }),
}
