import { phone, text } from './fields'

/** What is kept of a partner's contact. */
export const contactFields = [
  text('linkman', '联系人'),
  phone('tel', '手机号码'),
  text('email', '邮箱', { keyboard: 'email' }),
  text('province', '省份'),
  text('city', '城市'),
  text('county', '区县'),
  text('address', '地址'),
  phone('qq', 'QQ'),
  text('weixin', '微信'),
]

export type Contact = Record<string, string>

export const blankContact = (): Contact =>
  Object.fromEntries(contactFields.map(({ key }) => [key, '']))
