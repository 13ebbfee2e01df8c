import { askIn, componentByTag } from '@/framework'

/** Lets the operator type a quantity and answers its text. The sheet for it follows the first page. */
export const askQuantity = (caption: string, text = '') =>
  askIn<string>(componentByTag('quantity-sheet')!, { caption, text })
