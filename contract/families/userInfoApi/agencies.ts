import { id, me, needed, oneOf, paging } from '../../fields'
import { answers, get, post } from '../../operation'
import type { Page } from '../../reply'
import { needs } from '../../rules/needs'

/** Somebody who wants to be a seller's agent, or is one. */
export interface AgencyApplication {
  id: string
  head: string
  /** As it was typed. */
  name: string
  time: string
  phone: string
  wechat: string
  city: string
  /** With province, city and district. */
  address: string
  message: string
  /** "1" waits, "2" granted, "3" refused. */
  state: '1' | '2' | '3'
}

/** One that the user has made ("1"), with name and head of the seller, or got ("2"). */
export interface AgencyRecord extends AgencyApplication {
  type: '1' | '2'
}

export const agencies = {
  agencyApplication: post(
    {
      applicantUserId: me,
      parentId: id,
      name: needed(50, needs.agent.name),
      phone: needed(30, needs.agent.phone),
      province: needed(30, needs.agent.region),
      city: needed(30, needs.agent.region),
      region: needed(30, needs.agent.region),
      address: needed(200, needs.agent.address),
      wechat: needed(50, needs.agent.wechat),
      message: needed(500, needs.agent.message),
    },
    undefined,
    { once: true },
  ),
  /** Applications to the user in one state. `total`: all of these; `waiting`: those without an answer. */
  doGetAgencyApplicationList: get(
    { userId: me, state: oneOf('1', '2', '3'), ...paging },
    answers<Page<AgencyApplication> & { waiting: number }>(),
  ),
  doGetAgencyApplicationListTwo: get(
    { userId: me, ...paging },
    answers<{ list: AgencyRecord[] }>(),
  ),
  doGetAgencyApplicationDetail: get({ id }, answers<AgencyApplication>()),
  examineAgencyApplication: post({ id, userId: me, state: oneOf('2', '3') }),
}
