import {
  KVS_BASICTYPE_ASSIGN,
  KVS_BASICTYPE_BRAND,
  KVS_BASICTYPE_WARE,
  KVS_BASICTYPE_WARE_TAG,
} from '@/core/constants'
import { requiredChoice, recordRow } from '../filter/filterRows'

/**
 * The filters of the goods list. Other lists of records only send their initial values. `parentid` is the category
 * whose goods or subcategories are listed.
 */
export const wareFilters = [
  requiredChoice('isstop', '状态', [
    { id: -1, name: '全部' },
    { id: 0, name: '启用' },
    { id: 1, name: '停用' },
  ]),
  requiredChoice('isactive', '上下架', [
    { id: -1, name: '全部' },
    { id: 0, name: '上架' },
    { id: 1, name: '下架' },
  ]),
  recordRow('tag_id', '标签', KVS_BASICTYPE_WARE_TAG),
  recordRow('brand_id', '品牌', KVS_BASICTYPE_BRAND),
  recordRow('parentid', '分类', KVS_BASICTYPE_ASSIGN, KVS_BASICTYPE_WARE),
]
