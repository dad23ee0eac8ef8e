/*
 * Reads agency applications page by page and turns the server's codes into words. The state is
 * translated both ways: `readAgents` looks up the code for the word that it is given, and
 * `applicationOf` puts words back into the rows.
 */
import type { AgencyApplication, AgencyRecord } from '@contract/families/userInfoApi'
import { agencySides, applicationStates, type ApplicationState } from '@contract/rules/application'
import type { PageAsked } from '@/server/pagedList'
import { request, type RequestOptions } from '@/server/request'
import { inWords, translatedRows } from '@/server/words'

const applicationOf = (application: AgencyApplication) =>
  inWords(application, { state: applicationStates })
/** Somebody who wants to be a seller's agent, or is one. */
export type Agent = ReturnType<typeof applicationOf>

export const readAgents = async (
  state: ApplicationState,
  page: PageAsked,
  options?: RequestOptions,
) =>
  translatedRows(
    await request.get(
      '/api/userInfoApi/doGetAgencyApplicationList',
      { state: applicationStates[state], ...page },
      options,
    ),
    applicationOf,
  )

/**
 * Records carry a side besides their state, so two fields are translated; one left out here would
 * reach the screens as its code.
 */
const recordOf = (record: AgencyRecord) =>
  inWords(record, { state: applicationStates, type: agencySides })

/** Applications that the user has made and got. */
export const readAgencyRecords = async (page: PageAsked) =>
  translatedRows(
    await request.get('/api/userInfoApi/doGetAgencyApplicationListTwo', page),
    recordOf,
  )
