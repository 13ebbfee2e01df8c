import { askIn, screenOf } from '@/framework'

/** Lets the operator type a quantity and answers its text. The sheet for it follows the first page. */
export const typeQuantity = (caption: string, text = '') =>
  askIn<string>(screenOf('quantity-sheet')!, { caption, text })
