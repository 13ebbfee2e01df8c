import {
  KVS_BASICTYPE_AREA,
  KVS_BASICTYPE_ASSIGN,
  KVS_BASICTYPE_CLIENT_KIND,
  KVS_BASICTYPE_CLIENT_SERVICE,
  KVS_BASICTYPE_PERSON,
} from '@/core/constants'
import type { Editing, Kind } from '../kind'
import { choice, head, memo, phone, record, text } from '../fields'

const staff = record('person_id', '业务员', 'person_name', KVS_BASICTYPE_PERSON)
const area = record('area_id', '地区', 'area_name', KVS_BASICTYPE_AREA)
const assign = record('parent_id', '分类', 'assign_name', KVS_BASICTYPE_ASSIGN, {
  subtype: ({ basictype }) => basictype,
})

const completeContacts = ({ basic }: Editing) => {
  basic.linker ??= []
}

export const customer: Kind = {
  cards: [
    { fields: head() },
    {
      fields: [
        record('client_kind_id', '客户等级', 'client_kind_name', KVS_BASICTYPE_CLIENT_KIND),
        record('service_id', '服务区域', 'service_name', KVS_BASICTYPE_CLIENT_SERVICE),
        staff,
        assign,
        area,
        choice('balance', '结算方式', ['现付', '预付', '后付'], ''),
      ],
    },
    { fields: [text('idcard', '身份证号'), memo] },
    { block: 'contacts' },
  ],
  also: ['accountname', 'client_kind_name', 'service_name', 'person_name', 'area_name', 'linker'],
  complete: completeContacts,
}

export const provider: Kind = {
  cards: [{ fields: head() }, { fields: [staff, area, assign] }, { block: 'contacts' }],
  also: ['linker'],
  complete: completeContacts,
  pack: ({ contact }) => ({ indexs: contact }),
}

export const express: Kind = {
  cards: [
    { fields: head('物流公司') },
    { fields: [text('linkman', '联系人'), phone('tel', '电话'), text('address', '地址')] },
    { fields: [memo] },
  ],
}

/** Own shops and franchise shops. */
export const shop: Kind = {
  cards: [
    { fields: head() },
    { fields: [staff, area] },
    {
      fields: [
        text('linkman', '联系人'),
        phone('tel', '手机'),
        text('province', '省'),
        text('city', '市'),
        text('county', '区'),
        text('email', '电子邮箱', { keyboard: 'email' }),
        text('address', '详细地址'),
        phone('qq', 'qq'),
        text('weixin', '微信'),
      ],
    },
    { fields: [memo] },
  ],
}
