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

type MenuEntry = { id: number; show: number } & Partial<MainActionItem>

interface FunctionGroups {
  version: string
  data: {
    caption: string
    limit: number
    show: number
    actions: MenuEntry[]
  }[]
}

const createGroup = (caption: string, { limit }: { limit: number }, ...ids: number[]) => ({
  caption,
  limit,
  show: 1,
  actions: ids.map((id) => ({ id, show: 1 })),
})

/** The menu entries that every group contains. */
const commonActions = [
  ACTION_QUICK_BILL,
  ACTION_PLQ_ORDER_EDIT,
  ACTION_SALE_BILL_EDIT,
  ACTION_SALE_BACK_BILL_EDIT,
]

/** The default groups of menu entries, for users who have not arranged their own. */
export const getFunAction = (): FunctionGroups => ({
  version: '1.0.0',
  data: [
    createGroup(
      '常用功能',
      { limit: 4 },
      ...commonActions,
      ACTION_BUY_BILL_EDIT,
      ACTION_BUY_BILL_LIST,
    ),
    createGroup('销售管理', { limit: 0 }, ...commonActions),
    createGroup('采购管理', { limit: 0 }, ...commonActions),
  ],
})

/** Returns the user's groups of menu entries. Stored groups of another version are replaced by the default groups. */
export function getFunSelectAction(): FunctionGroups {
  const key = userStorageKey('fun_actions')
  const defaultGroups = getFunAction()
  let groups = parseGroups(S2S(getCookie(key)))
  if (groups?.version !== defaultGroups.version) {
    groups = defaultGroups
    setCookie(key, JSON.stringify(defaultGroups))
  }
  const tiles = getMainAction()
  for (const group of groups.data) group.actions = entriesWithTiles(group.actions, tiles)
  return groups
}

/**
 * Adds to each entry the caption and icon of the home tab's tile for the same action. Leaves out entries without a
 * tile.
 */
const entriesWithTiles = (entries: MenuEntry[], tiles: MainActionItem[]) =>
  entries.flatMap((entry) => {
    const tile = tiles.find(({ id }) => id === Number(entry.id))
    return tile ? [{ ...entry, caption: tile.caption, icon: tile.icon }] : []
  })

function parseGroups(text: string): FunctionGroups | undefined {
  try {
    return JSON.parse(text) as FunctionGroups
  } catch {
    return undefined
  }
}
