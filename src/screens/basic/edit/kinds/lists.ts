/*
 * Describes the edit forms for simple list records as plain `Kind` data: cards of fields, plus
 * hooks that run on the loaded record. `prepareForForm` works on the record in place, so what it
 * adds is there when the form reads it.
 */
import { inArray, S2S } from '@/core/comDriver'
import { KVS_BASICTYPE_ASSIGN } from '@/core/constants'
import type { Kind } from '../kind'
import { nameField, recordField, textField } from '../fields'

/** Brands, tags and service areas have only a name. */
export const nameOnly: Kind = { cards: [{ fields: [nameField()] }] }

/** The form for categories of goods, customers or suppliers. */
export const category: Kind = {
  cards: [
    {
      fields: [
        nameField(),
        textField('orderno', '排序值', { keyboard: 'numeric', isRequired: true }),
        recordField('parent_id', '上级分类', 'parent_name', KVS_BASICTYPE_ASSIGN, {
          // A category may only hang below one of the same subtype, so the picker gets the subtype
          // of the edited one.
          subtype: ({ subtype }) => subtype,
          getRefusal(newParent, { basicid: editedId }) {
            // `path` lists ids separated by commas. With category 5 being edited, a new parent
            // with the path "1,5,8" is refused, because the tree would become a loop. A new
            // category has no id yet and cannot be its own ancestor.
            const idsDownToParent = S2S(newParent.path).split(',')
            const isBelowItself = !!editedId && inArray(editedId, idsDownToParent)
            return isBelowItself ? '父类不能是本身' : undefined
          },
        }),
      ],
    },
  ],
  // The form shows `parent_name`, which is looked up here by id. Both ids are compared as text, so
  // 7 and "7" match; without a match the name is empty.
  prepareForForm({ basic, plug }) {
    const allCategories = plug.assign
    const parent = allCategories?.find(({ id }) => String(id) === String(basic.parent_id))
    basic.parent_name = parent?.name ?? ''
  },
}

export const property: Kind = {
  cards: [{ fields: [nameField('属性名称')] }, { block: 'values' }],
  extraKeys: ['props'],
  // The values block needs a list, even for a property that has no values yet.
  prepareForForm({ basic }) {
    basic.props ??= []
  },
}

export const clientKind: Kind = {
  cards: [
    {
      fields: [
        nameField(),
        textField('discount', '折扣%', { placeholder: '请输入折扣', keyboard: 'decimal' }),
      ],
    },
  ],
}
