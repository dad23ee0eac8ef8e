import { reactive } from 'vue'
import type { AfterSaleCase } from '@contract/families/afterSaleApi'
import { useContactCard } from '@/areas/people/contactCard'
import { onPullDown, onShow, useDraft, useScreen } from '@/shell/screen'
import { usePagedList, type PageAsked } from '@/server/pagedList'
import { request } from '@/server/request'
import { onNotice } from '@/server/socket'
import { casePaths, caseTabs, type CaseRole } from './caseScreens'
import { useCaseActions } from './useCaseActions'

const reads = {
  buyer: (page: PageAsked) => request.get('/api/afterSaleApi/doGetMyAfterSaleListBuyId', page),
  supplier: (page: PageAsked & { queryState: number }) =>
    request.get('/api/afterSaleApi/doGetMyAfterSaleListBySupplier', page),
  distributor: (page: PageAsked & { queryState: number }) =>
    request.get('/api/afterSaleApi/doGetMyAfterSaleListByDistributor', page),
}

/** The cases of a buyer, or of those who sold the goods. Read anew each time the screen shows. */
export function useCases(role: CaseRole) {
  const { openScreen } = useScreen()
  const tab = useDraft('tab', 0)
  const list = usePagedList<AfterSaleCase>(
    (page) => reads[role]({ queryState: tab.value, ...page }),
    {
      key: 'afterSaleId',
      later: true,
      endText: role === 'buyer' ? '暂时没有更多数据啦' : '没有更多数据啦',
    },
  )
  onShow(list.refresh)
  onNotice(list.refresh)
  onPullDown(list.reload)

  const view = ({ afterSaleId }: AfterSaleCase) => openScreen(casePaths[role], { id: afterSaleId })
  const actions = useCaseActions({
    reload: list.refresh,
    caseOf: (id) => list.rows.find(({ afterSaleId }) => afterSaleId === id),
    leave: ({ afterSaleId }) => {
      list.rows = list.rows.filter((row) => row.afterSaleId !== afterSaleId)
    },
    own: { view },
    title: role === 'buyer' ? '这是我的售后订单' : undefined,
  })
  const tabs = caseTabs[role]?.map((label, value) => ({ value, label }))
  return reactive({ tab, tabs, list, view, actions, contact: useContactCard() })
}
