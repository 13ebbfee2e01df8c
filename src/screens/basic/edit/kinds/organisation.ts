import {
  ACCOUNT_TYPE_BANK,
  KVS_BASICTYPE_BRANCH,
  KVS_BASICTYPE_SHOP,
  KVS_BASICTYPE_STOCK,
} from '@/core/constants'
import type { Kind } from '../kind'
import { choice, date, head, mark, memo, phone, record, text } from '../fields'

const shop = record('store_id', '所属门店', 'stores', KVS_BASICTYPE_SHOP)

export const store: Kind = {
  cards: [
    { fields: head('仓库名称', '仓库编号') },
    {
      fields: [
        text('address', '地址'),
        text('linkman', '联系人'),
        phone('phone', '手机'),
        phone('tel', '电话'),
      ],
    },
    { fields: [shop, mark('ismain', '默认仓库')] },
    { fields: [memo] },
  ],
  also: ['service_name'],
}

export const position: Kind = {
  cards: [
    { fields: head('货位名称', '货位编号') },
    {
      fields: [
        record('stock_id', '仓库', 'stock_name', KVS_BASICTYPE_STOCK, { must: '仓库不能为空' }),
        shop,
      ],
    },
    { fields: [memo] },
  ],
  also: ['stock_name'],
}

export const area: Kind = { cards: [{ fields: head('地区名称', '地区编号') }, { fields: [memo] }] }
export const branch: Kind = {
  cards: [{ fields: head('部门名称', '部门编号') }, { fields: [memo] }],
}

export const person: Kind = {
  cards: [
    { fields: head('职员名称', '职员编号') },
    {
      fields: [
        date('workstart', '开始日期'),
        date('workend', '结束日期'),
        // The server keeps the day somebody left under this name.
        date('birthday', '离职日期'),
      ],
    },
    {
      fields: [
        record('branch_id', '所属部门', 'branch_name', KVS_BASICTYPE_BRANCH),
        shop,
        choice('marriage', '婚姻状况', ['未婚', '已婚']),
        choice('sex', '性别', ['男', '女']),
        choice('workstate', '工作状态', ['在岗', '离岗']),
      ],
    },
    {
      fields: [
        text('certno', '证件号码'),
        text('address', '家庭住址'),
        phone('phone', '手机'),
        phone('tel', '电话'),
        text('saleper', '提成率', { keyboard: 'decimal' }),
        memo,
      ],
    },
  ],
}

export const account: Kind = {
  cards: [
    { fields: head('科目名称', '科目编号') },
    {
      fields: [
        phone('account', '账号'),
        text('holder', '开户名称'),
        text('bankname', '银行名称'),
        phone('bankphone', '电话'),
        text('bankprovince', '开户省份'),
        text('bankcity', '开户城市'),
      ],
      shown: ({ accounttype }) => accounttype === ACCOUNT_TYPE_BANK,
    },
    { fields: [memo] },
  ],
  pack: ({ accounttype }) => ({ accounttype }),
}
