import { userStorageKey } from '@/core/appDriver'
import { S2S, getCookie, setCookie } from '@/core/comDriver'
import {
  ACTION_BUY_BILL_EDIT,
  ACTION_BUY_BILL_LIST,
  ACTION_PLQ_ORDER_EDIT,
  ACTION_QUICK_BILL,
  ACTION_SALE_BACK_BILL_EDIT,
  ACTION_SALE_BILL_EDIT,
} from '@/core/constants'
import { getMainAction, type MainActionItem } from './tiles'

interface FunctionGroups {
  version: string
  data: {
    caption: string
    limit: number
    show: number
    actions: ({ id: number; show: number } & Partial<MainActionItem>)[]
  }[]
}

const createGroup = (caption: string, limit: number, ...ids: number[]) => ({
  caption,
  limit,
  show: 1,
  actions: ids.map((id) => ({ id, show: 1 })),
})

const saleActions = [
  ACTION_QUICK_BILL,
  ACTION_PLQ_ORDER_EDIT,
  ACTION_SALE_BILL_EDIT,
  ACTION_SALE_BACK_BILL_EDIT,
]

/** The default groups of the function menu. */
export const getFunAction = (): FunctionGroups => ({
  version: '1.0.0',
  data: [
    createGroup('常用功能', 4, ...saleActions, ACTION_BUY_BILL_EDIT, ACTION_BUY_BILL_LIST),
    createGroup('销售管理', 0, ...saleActions),
    createGroup('采购管理', 0, ...saleActions),
  ],
})

/** The user's groups of functions, with the caption and icon of each function. */
export function getFunSelectAction(): FunctionGroups {
  const key = userStorageKey('fun_actions')
  const defaultGroups = getFunAction()
  let groups = parseGroups(S2S(getCookie(key)))
  if (groups?.version !== defaultGroups.version) {
    groups = defaultGroups
    setCookie(key, JSON.stringify(defaultGroups))
  }
  const tiles = getMainAction()
  for (const group of groups.data)
    group.actions = group.actions.flatMap((action) => {
      const tile = tiles.find(({ id }) => id === Number(action.id))
      return tile ? [{ ...action, caption: tile.caption, icon: tile.icon }] : []
    })
  return groups
}

function parseGroups(text: string): FunctionGroups | undefined {
  try {
    return JSON.parse(text) as FunctionGroups
  } catch {
    return undefined
  }
}
