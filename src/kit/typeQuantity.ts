import { askIn } from '@/framework'
import QuantitySheet from './QuantitySheet.vue'

/** Lets the operator type a quantity and answers its text. */
export const typeQuantity = (caption: string, text = '') =>
  askIn<string>(QuantitySheet, { caption, text })
