import { pinyin } from 'pinyin-pro'

/** The first pinyin letter of each character: "矿泉水" becomes "kqs". */
export const pinyinInitials = (name: string) =>
  pinyin(name, { pattern: 'first', toneType: 'none', type: 'array' }).join('').toLowerCase()
