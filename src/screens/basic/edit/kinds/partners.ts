/*
 * Describes the forms for business partners: customers, providers, carriers and shops. Fields that
 * several of them need are built once at the top and reused. Customers and providers also have a
 * contacts block, which works on the list `linker`; `ensureContactList` creates that list on
 * loading, and `extraKeys` names it because it belongs to no field.
 */
import {
  KVS_BASICTYPE_AREA,
  KVS_BASICTYPE_ASSIGN,
  KVS_BASICTYPE_CLIENT_KIND,
  KVS_BASICTYPE_CLIENT_SERVICE,
  KVS_BASICTYPE_PERSON,
} from '@/core/constants'
import type { EditState, Kind } from '../kind'
import {
  choiceField,
  nameAndCodeFields,
  memoField,
  phoneField,
  recordField,
  textField,
} from '../fields'

/**
 * The fields up to `categoryField` are shared between forms, so a changed key or caption affects
 * each form that lists them.
 */
const personField = recordField('person_id', '业务员', 'person_name', KVS_BASICTYPE_PERSON)
const areaField = recordField('area_id', '地区', 'area_name', KVS_BASICTYPE_AREA)
const categoryField = recordField('parent_id', '分类', 'assign_name', KVS_BASICTYPE_ASSIGN, {
  // Categories are kept apart by the type of record they sort. The picker therefore gets the
  // `basictype` of the edited partner as the subtype, whereas the form for a category itself
  // passes on its own `subtype`.
  subtype: ({ basictype }) => basictype,
})

/**
 * Runs when a record is loaded. A new partner has no `linker`, and the contacts block needs a list
 * to add to; an existing list is left as it is.
 */
const ensureContactList = ({ basic }: EditState) => {
  basic.linker ??= []
}

/**
 * Besides `linker`, the extra keys name the texts shown for the picked records, such as
 * `area_name` for `area_id`.
 */
export const customer: Kind = {
  cards: [
    { fields: nameAndCodeFields() },
    {
      fields: [
        recordField('client_kind_id', '客户等级', 'client_kind_name', KVS_BASICTYPE_CLIENT_KIND),
        recordField('service_id', '服务区域', 'service_name', KVS_BASICTYPE_CLIENT_SERVICE),
        personField,
        categoryField,
        areaField,
        choiceField('balance', '结算方式', ['现付', '预付', '后付'], ''),
      ],
    },
    { fields: [textField('idcard', '身份证号'), memoField] },
    { block: 'contacts' },
  ],
  extraKeys: [
    'accountname',
    'client_kind_name',
    'service_name',
    'person_name',
    'area_name',
    'linker',
  ],
  prepareForForm: ensureContactList,
}

export const provider: Kind = {
  cards: [
    { fields: nameAndCodeFields() },
    { fields: [personField, areaField, categoryField] },
    { block: 'contacts' },
  ],
  extraKeys: ['linker'],
  prepareForForm: ensureContactList,
  // `contact` is the index of the contact that was opened last. It is state of the editor and not
  // of the record, so it has to be added here under the key `indexs`.
  convertForServer: ({ contact }) => ({ indexs: contact }),
}

export const express: Kind = {
  cards: [
    { fields: nameAndCodeFields('物流公司') },
    {
      fields: [
        textField('linkman', '联系人'),
        phoneField('tel', '电话'),
        textField('address', '地址'),
      ],
    },
    { fields: [memoField] },
  ],
}

/** The company's own shops, and franchise shops. */
export const shop: Kind = {
  cards: [
    { fields: nameAndCodeFields() },
    { fields: [personField, areaField] },
    {
      fields: [
        textField('linkman', '联系人'),
        phoneField('tel', '手机'),
        textField('province', '省'),
        textField('city', '市'),
        textField('county', '区'),
        textField('email', '电子邮箱', { keyboard: 'email' }),
        textField('address', '详细地址'),
        phoneField('qq', 'qq'),
        textField('weixin', '微信'),
      ],
    },
    { fields: [memoField] },
  ],
}
