/*
 * Describes the form of one contact and creates blank contacts from the same list, so a field
 * added to the list also starts as an empty text in new contacts.
 */
import { phoneField, textField } from './fields'

/** The fields of a customer's or supplier's contact. */
export const contactFields = [
  textField('linkman', '联系人'),
  phoneField('tel', '手机号码'),
  textField('email', '邮箱', { keyboard: 'email' }),
  textField('province', '省份'),
  textField('city', '城市'),
  textField('county', '区县'),
  textField('address', '地址'),
  phoneField('qq', 'QQ'),
  textField('weixin', '微信'),
]

export type Contact = Record<string, string>

export const createContact = (): Contact =>
  Object.fromEntries(contactFields.map(({ key }) => [key, '']))
