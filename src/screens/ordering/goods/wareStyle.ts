import { S2I } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'

/** How a tile shows a ware: settings, and values derived from them, e.g. the CSS class `ware_fill_value`. */
export interface WareStyle {
  sub_type?: string
  ware_space?: number
  ware_style?: string
  ware_shape?: string
  ware_scale?: string
  ware_fill?: string
  ware_font_weight?: string
  has_name?: boolean
  has_code?: boolean
  has_tag?: boolean
  has_title?: boolean
  has_price?: boolean
  has_buy?: boolean
  /** Height of the picture in percent of its width. */
  ware_scale_value?: string
  [derived: string]: unknown
}

/** Settings that are copied from the company's style. `ware_space` is missing, because it has to be converted. */
const companyStyleFields = [
  'ware_style',
  'ware_shape',
  'ware_scale',
  'ware_fill',
  'ware_font_weight',
  'has_name',
  'has_code',
  'has_tag',
  'has_title',
  'has_price',
  'has_buy',
]

const createTileLayout = (layoutClass: string, textSize: string, buttonSize: string) => ({
  sub_type_value: layoutClass,
  sub_type_value_size: `size--${textSize}`,
  sub_type_btn: buttonSize,
})

const layouts: Record<string, object | undefined> = {
  r11: createTileLayout('big', 'big', 'big'),
  r12: createTileLayout('small', 'small', 'small'),
  r13: createTileLayout('three', 'small', 'small'),
  lr: { ...createTileLayout('list', 'big', 'big'), sub_type_value_align: '', ware_scale: '11' },
  '1b2': createTileLayout('hybrid', 'small', 'big'),
  lc: createTileLayout('swipe', 'small', 'small'),
}

/** Height of the picture in percent of its width, for each `ware_scale`: `32` stands for 3:2. */
const pictureHeights: Record<string, string | undefined> = {
  '32': '66.6667%',
  '11': '100%',
  '34': '133.333%',
  '169': '56.25%',
}

/** The default look of a tile that shows goods. */
export const plainWareStyle: WareStyle = {
  ware_space: 3,
  ware_style: 'card',
  ware_shape: 'rect',
  ware_scale: '32',
  ware_fill: 'cover',
  ware_font_weight: 'normal',
  has_name: true,
  has_code: true,
  has_tag: true,
  has_title: true,
  has_price: true,
  has_buy: true,
  ...createTileLayout('big', 'big', 'big'),
  ware_scale_value: '66.6667%',
}

function applyCompanyStyle(look: WareStyle) {
  const company = lxapp.system?.plq_ware_style as WareStyle | undefined
  if (!company) return
  for (const field of companyStyleFields) {
    if (field in company) look[field] = company[field]
  }
  if ('ware_space' in company) {
    const spaceBetweenTiles = S2I(company.ware_space)
    look.ware_space = Math.floor(spaceBetweenTiles / 2)
  }
}

const oneIf = (isOn?: boolean) => (isOn ? 1 : 0)

/**
 * Names of CSS classes. The tiles only use `ware_fill_value`. In the others, "title" means the ware's name, and
 * "subtitle" the text `ware.title`.
 */
const createTileClasses = (look: WareStyle) => ({
  ware_fill_value: `lx-goods__img--${look.ware_fill === 'cover' ? 'cover' : 'contain'}`,
  has_name_value: `has-title-${oneIf(look.has_name)}`,
  has_title_value: `has-subtitle-${oneIf(look.has_title)}`,
  has_price_value: `has-price-${oneIf(look.has_price)}`,
  has_buy_value: `has-btn-${oneIf(look.has_buy)}`,
})

/**
 * Sets how tiles show goods, and stores this in `look`. The layout `sub_type` has priority over `settings`, and
 * `settings` over the company's settings.
 */
export function initWareStyleParam(look: WareStyle, settings: WareStyle = {}) {
  applyCompanyStyle(look)
  const layout = layouts[settings.sub_type ?? look.sub_type ?? '']
  Object.assign(look, settings, layout)
  const pictureHeight = pictureHeights[look.ware_scale ?? '']
  if (pictureHeight) look.ware_scale_value = pictureHeight
  Object.assign(look, createTileClasses(look))
}
