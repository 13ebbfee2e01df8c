/*
 * Translates the blocks of a page design into descriptions that name a component and hold its
 * parameters. `createControls` passes each block to `describeBlock`, which builds headers part by
 * part, while other known blocks keep their settings and only get a new `type`. Unknown types
 * yield undefined and are filtered out at the end, so the remaining components stay in the
 * designed order. `getPageHasHeader` examines the finished descriptions, not the design.
 */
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

/** The tag of the component that draws each type of block in a page design. */
const blockTags: Record<string, string | undefined> = {
  [PAGE_CONTROL_AD]: 'lx-ad',
  [PAGE_CONTROL_TEXT_IMAGE]: 'lx-text-image',
  [PAGE_CONTROL_NOTICE_BAR]: 'lx-notice-bar',
  [PAGE_CONTROL_WARE_CHART]: 'lx-ware-chart',
}

/**
 * The descriptions refer to these objects without copying them, so changing one would change that
 * button in all headers.
 */
const headerButtons: Record<string, object | undefined> = {
  [PAGE_CONTROL_HEADER_BUTTON_CLOSE]: { icon: 'back', action: 'cancel', param: {} },
  [PAGE_CONTROL_HEADER_BUTTON_CART]: { icon: 'cart', action: 'cart' },
  [PAGE_CONTROL_HEADER_BUTTON_SERACH]: { icon: 'search', action: 'searchChange' },
  [PAGE_CONTROL_HEADER_BUTTON_STORE]: { icon: 'supplya', action: 'selectAppClick', param: {} },
  [PAGE_CONTROL_HEADER_BUTTON_CLEAR_CART]: { icon: 'reset', action: 'reset' },
}

const headerButtonFor = (config?: { type: string }) => headerButtons[config?.type ?? '']

/**
 * The caption shows the page's own title, whereas both search variants use the title from the
 * header's config. A missing or unknown type gives undefined, and `describeHeader` then omits the
 * title.
 */
function headerTitleFor(page: WebPageConfig, config: { type?: string; title?: string } = {}) {
  const { type, title = '' } = config
  switch (type) {
    case PAGE_CONTROL_HEADER_TITLE_NAME:
      return { type: 'caption', param: { caption: page.content?.title } }
    case PAGE_CONTROL_HEADER_TITLE_SEARCH:
      return { type: 'search', param: { caption: title } }
    case PAGE_CONTROL_HEADER_TITLE_SEARCH_IMAGE:
      return { type: 'search', action: 'searchClick', param: { caption: title, jump: true } }
  }
}

function describeHeader(page: WebPageConfig, config: PageControlConfig): ComponentDescription {
  const parts = {
    left: headerButtonFor(config.left),
    title: headerTitleFor(page, config.title),
    right: headerButtonFor(config.right),
    right2: headerButtonFor(config.right2),
    right3: headerButtonFor(config.right3),
  }
  // Drops parts without a description, so that their keys are absent: with a `close` button on the
  // left and an unknown one on the right, only `left` is kept.
  const existingParts = Object.entries(parts).filter(([, part]) => part)
  return { param: { type: 'lx-header', ...Object.fromEntries(existingParts) } }
}

/** Describes the component that draws one block of a page design. */
function describeBlock(
  page: WebPageConfig,
  block: PageControlConfig,
): ComponentDescription | undefined {
  if (block.type === PAGE_CONTROL_HEADER) return describeHeader(page, block)
  const tag = blockTags[block.type]
  // `type` must come after the spread to replace the block's own type: `{ type: 'ad', space: 8 }`
  // becomes `{ type: 'lx-ad', space: 8 }`.
  return tag ? { param: { ...block, type: tag } } : undefined
}

/** Describes the components of a page that was designed on the server. Skips blocks of unknown types. */
export function createControls(page: WebPageConfig): ComponentDescription[] {
  const blocks = page.content?.controls ?? []
  return blocks
    .map((block) => describeBlock(page, block))
    .filter((component) => component !== undefined)
}

/**
 * Relies on the tag that `describeHeader` writes, so both must change together.
 */
export const getPageHasHeader = (components: ComponentDescription[] = []) =>
  components.some(({ param }) => param.type === 'lx-header')
