import {
  PAGE_CONTROL_AD,
  PAGE_CONTROL_HEADER,
  PAGE_CONTROL_HEADER_BUTTON_CART,
  PAGE_CONTROL_HEADER_BUTTON_CLEAR_CART,
  PAGE_CONTROL_HEADER_BUTTON_CLOSE,
  PAGE_CONTROL_HEADER_BUTTON_SERACH,
  PAGE_CONTROL_HEADER_BUTTON_STORE,
  PAGE_CONTROL_HEADER_TITLE_NAME,
  PAGE_CONTROL_HEADER_TITLE_SEARCH,
  PAGE_CONTROL_HEADER_TITLE_SEARCH_IMAGE,
  PAGE_CONTROL_NOTICE_BAR,
  PAGE_CONTROL_TEXT_IMAGE,
  PAGE_CONTROL_WARE_CHART,
} from '@/core/constants'
import type { PageControlConfig, WebPageConfig } from '@/server/contract'
import type { ComponentDescription } from './pageTable'

/** The component for each type of block in a page design. */
const blockTags: Record<string, string | undefined> = {
  [PAGE_CONTROL_AD]: 'lx-ad',
  [PAGE_CONTROL_TEXT_IMAGE]: 'lx-text-image',
  [PAGE_CONTROL_NOTICE_BAR]: 'lx-notice-bar',
  [PAGE_CONTROL_WARE_CHART]: 'lx-ware-chart',
}

const headerButtons: Record<string, object | undefined> = {
  [PAGE_CONTROL_HEADER_BUTTON_CLOSE]: { icon: 'back', action: 'cancel', param: {} },
  [PAGE_CONTROL_HEADER_BUTTON_CART]: { icon: 'cart', action: 'cart' },
  [PAGE_CONTROL_HEADER_BUTTON_SERACH]: { icon: 'search', action: 'searchChange' },
  [PAGE_CONTROL_HEADER_BUTTON_STORE]: { icon: 'supplya', action: 'selectAppClick', param: {} },
  [PAGE_CONTROL_HEADER_BUTTON_CLEAR_CART]: { icon: 'reset', action: 'reset' },
}

const buttonOf = (config?: { type: string }) => headerButtons[config?.type ?? '']

function titleOf(
  page: WebPageConfig,
  { type, title = '' }: { type?: string; title?: string } = {},
) {
  switch (type) {
    case PAGE_CONTROL_HEADER_TITLE_NAME:
      return { type: 'caption', param: { caption: page.content?.title } }
    case PAGE_CONTROL_HEADER_TITLE_SEARCH:
      return { type: 'search', param: { caption: title } }
    case PAGE_CONTROL_HEADER_TITLE_SEARCH_IMAGE:
      return { type: 'search', action: 'searchClick', param: { caption: title, jump: true } }
  }
}

const headerOf = (page: WebPageConfig, config: PageControlConfig): ComponentDescription => {
  const parts = {
    left: buttonOf(config.left),
    title: titleOf(page, config.title),
    right: buttonOf(config.right),
    right2: buttonOf(config.right2),
    right3: buttonOf(config.right3),
  }
  const given = Object.fromEntries(Object.entries(parts).filter(([, part]) => part))
  return { param: { type: 'lx-header', ...given } }
}

/** The components of a page that was designed on the server. Blocks of unknown types are left out. */
export const createControls = (page: WebPageConfig): ComponentDescription[] =>
  (page.content?.controls ?? []).flatMap((config) => {
    if (config.type === PAGE_CONTROL_HEADER) return headerOf(page, config)
    const type = blockTags[config.type]
    return type ? { param: { ...config, type } } : []
  })

export const getPageHasHeader = (components: ComponentDescription[] = []) =>
  components.some(({ param }) => param.type === 'lx-header')
