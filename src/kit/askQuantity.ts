import { askIn, componentByTag } from '@/framework'

/** Asks for a quantity. Returns the typed text, or undefined if the user cancels. */
export const askQuantity = (caption: string, text = '') =>
  askIn<string>(componentByTag('quantity-sheet')!, { caption, text })
