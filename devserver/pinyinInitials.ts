import { pinyin } from 'pinyin-pro'

/** First letters of a Chinese name. */
export const pinyinInitials = (name: string) =>
  pinyin(name, { pattern: 'first', toneType: 'none', type: 'array' }).join('').toLowerCase()
