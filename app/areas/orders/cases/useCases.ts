/*
 * Drives the list screen of after-sale cases for one role. Showing the screen and incoming notices
 * refresh the paged list, while pulling down reloads it. Row actions come from useCaseActions,
 * which finds and removes rows through the callbacks given here.
 */
import { reactive } from 'vue'
import { useContactCard } from '@/areas/people/contactCard'
import { onPullDown, onShow, useDraft, useScreen } from '@/shell/screen'
import { usePagedList } from '@/server/pagedList'
import { onNotice } from '@/server/socket'
import { casePaths, caseTabs, type CaseRole } from './caseScreens'
import { readCases, type RefundCase } from './reads'
import { useCaseActions } from './useCaseActions'

/** The cases of a buyer, or of those who sold the goods. Read anew each time the screen shows. */
export function useCases(role: CaseRole) {
  const { openScreen } = useScreen()
  const tab = useDraft('tab', 0)
  const list = usePagedList((page) => readCases(role, tab.value, page), {
    key: 'afterSaleId',
    place: 'afterSaleId',
    later: true,
    endText: role === 'buyer' ? '暂时没有更多数据啦' : '没有更多数据啦',
  })
  onShow(list.refresh)
  onNotice(list.refresh)
  onPullDown(list.reload)

  const view = ({ afterSaleId }: RefundCase) => openScreen(casePaths[role], { id: afterSaleId })
  const actions = useCaseActions({
    reload: list.refresh,
    // Gives undefined once a refresh has dropped the row; the reject action then closes its
    // remark.
    caseOf: (id) => list.rows.find(({ afterSaleId }) => afterSaleId === id),
    leave: ({ afterSaleId }) => {
      // Takes the row out locally without another request, and returns nothing because this screen
      // stays open.
      list.rows = list.rows.filter((row) => row.afterSaleId !== afterSaleId)
    },
    own: { view },
    title: role === 'buyer' ? '这是我的售后订单' : undefined,
  })
  // A tab's position is its value: readCases sends it as queryState, except for the buyer.
  const tabs = caseTabs[role]?.map((label, value) => ({ value, label }))
  return reactive({ tab, tabs, list, view, actions, contact: useContactCard() })
}
