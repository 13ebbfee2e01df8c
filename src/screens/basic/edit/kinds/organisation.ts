/*
 * Describes the forms for records of the company's own organisation: warehouses, storage
 * positions, areas, departments, staff and accounts. Each `Kind` is data that the editor reads;
 * functions appear only where a form depends on the state of the editor or has to adapt a value on
 * loading or saving. `shopField` and `memoField` are the same objects in several forms, so a
 * change to one of them shows in each of these forms.
 */
import {
  ACCOUNT_TYPE_BANK,
  KVS_BASICTYPE_BRANCH,
  KVS_BASICTYPE_SHOP,
  KVS_BASICTYPE_STOCK,
} from '@/core/constants'
import type { Kind } from '../kind'
import {
  choiceField,
  dateField,
  nameAndCodeFields,
  checkboxField,
  memoField,
  phoneField,
  recordField,
  textField,
} from '../fields'

/**
 * Shared by warehouse, position and person. It stores the id in `store_id` and shows the name from
 * `stores`.
 */
const shopField = recordField('store_id', '所属门店', 'stores', KVS_BASICTYPE_SHOP)

export const warehouse: Kind = {
  cards: [
    { fields: nameAndCodeFields('仓库名称', '仓库编号') },
    {
      fields: [
        textField('address', '地址'),
        textField('linkman', '联系人'),
        phoneField('phone', '手机'),
        phoneField('tel', '电话'),
      ],
    },
    { fields: [shopField, checkboxField('ismain', '默认仓库')] },
    { fields: [memoField] },
  ],
  extraKeys: ['service_name'],
  prepareForForm({ basic }) {
    // The server sends `ismain` as a number but has to get it back as text.
    if (basic.ismain != null) basic.ismain = String(basic.ismain)
  },
}

/**
 * A position cannot be saved without a warehouse: the field carries a `requiredMessage`, which is
 * reported while no warehouse name is shown.
 */
export const position: Kind = {
  cards: [
    { fields: nameAndCodeFields('货位名称', '货位编号') },
    {
      fields: [
        recordField('stock_id', '仓库', 'stock_name', KVS_BASICTYPE_STOCK, {
          requiredMessage: '仓库不能为空',
        }),
        shopField,
      ],
    },
    { fields: [memoField] },
  ],
  extraKeys: ['stock_name'],
}

export const area: Kind = {
  cards: [{ fields: nameAndCodeFields('地区名称', '地区编号') }, { fields: [memoField] }],
}
export const branch: Kind = {
  cards: [{ fields: nameAndCodeFields('部门名称', '部门编号') }, { fields: [memoField] }],
}

/**
 * Marriage, sex and work state are picked from fixed lists. The order of the captions is part of
 * the definition, so append new ones rather than sorting them.
 */
export const person: Kind = {
  cards: [
    { fields: nameAndCodeFields('职员名称', '职员编号') },
    {
      fields: [
        dateField('workstart', '开始日期'),
        dateField('workend', '结束日期'),
        // Not a mistake: the server stores the date on which an employee left in the field `birthday`.
        dateField('birthday', '离职日期'),
      ],
    },
    {
      fields: [
        recordField('branch_id', '所属部门', 'branch_name', KVS_BASICTYPE_BRANCH),
        shopField,
        choiceField('marriage', '婚姻状况', ['未婚', '已婚']),
        choiceField('sex', '性别', ['男', '女']),
        choiceField('workstate', '工作状态', ['在岗', '离岗']),
      ],
    },
    {
      fields: [
        textField('certno', '证件号码'),
        textField('address', '家庭住址'),
        phoneField('phone', '手机'),
        phoneField('tel', '电话'),
        textField('saleper', '提成率', { keyboard: 'decimal' }),
        memoField,
      ],
    },
  ],
}

/**
 * The type of an account is no field of this form. It comes from the state of the editor, decides
 * which cards are shown and is sent along on saving.
 */
export const account: Kind = {
  cards: [
    { fields: nameAndCodeFields('科目名称', '科目编号') },
    {
      fields: [
        phoneField('account', '账号'),
        textField('holder', '开户名称'),
        textField('bankname', '银行名称'),
        phoneField('bankphone', '电话'),
        textField('bankprovince', '开户省份'),
        textField('bankcity', '开户城市'),
      ],
      // Bank details appear for bank accounts only; for other types the form goes from the name
      // straight to the memo.
      shown: ({ accounttype }) => accounttype === ACCOUNT_TYPE_BANK,
    },
    { fields: [memoField] },
  ],
  // No field has the key `accounttype`, so without this line the type would be missing from the
  // fields that are gathered for saving.
  convertForServer: ({ accounttype }) => ({ accounttype }),
}
