import type { Basic } from '@/server/contract'
import type { EditState } from './kind'

/** The keyboard that the phone shows for a text field. */
type Keyboard = 'text' | 'tel' | 'email' | 'numeric' | 'decimal'

interface BaseField {
  /** The member of the record that the field edits. */
  key: string
  caption: string
  /** Makes the field required: a record with this field empty is not saved, and the user gets this message. */
  requiredMessage?: string
  shown?: (editing: EditState) => boolean
  /** `Kind.convertForServer` converts the value before it is sent. */
  isConvertedByKind?: boolean
}

export interface TextField extends BaseField {
  entry: 'text'
  placeholder: string
  keyboard: Keyboard
  /** Shows the mark of a required field. To reject a record with this field empty, also set `requiredMessage`. */
  isRequired?: boolean
  /** The field is for a barcode. Scanning one replaces the whole text. */
  isBarcode?: boolean
}

export interface ChoiceField extends BaseField {
  entry: 'choice'
  items: { id: number; name: string }[]
  /** Text while nothing is chosen. */
  emptyText: string
}

export interface RecordField extends BaseField {
  entry: 'record'
  /** The field of the record that receives the name of the picked record. The field `key` receives its id. */
  nameKey: string
  basictype: number
  /** If the user picks a category in this field: the type of the records that such a category contains, e.g. goods. */
  subtype?: (editing: EditState) => number | undefined
  /** Returns a message if the picked record is not allowed here. */
  getRefusal?: (picked: Basic, editing: EditState) => string | undefined
}

export interface DateField extends BaseField {
  entry: 'date'
}

/** A checkbox. The server sends the number 1 or 0. A tap stores the text '1' or '0', which the server accepts, too. */
export interface CheckboxField extends BaseField {
  entry: 'mark'
}

export interface NoteField extends BaseField {
  entry: 'note'
}

/** A value that is edited on a page or sheet of its own. `open` returns the changed fields of the record. */
export interface PageField extends BaseField {
  entry: 'page'
  value: (editing: EditState) => string
  open: (editing: EditState) => Promise<object | undefined>
}

export type Field =
  TextField | ChoiceField | RecordField | DateField | CheckboxField | NoteField | PageField

type FieldOptions<Kind extends Field> = Partial<Omit<Kind, 'entry' | 'key' | 'caption'>>

export const textField = (
  key: string,
  caption: string,
  options: FieldOptions<TextField> = {},
): TextField => ({
  entry: 'text',
  key,
  caption,
  placeholder: `请输入${caption}`,
  keyboard: 'text',
  ...options,
})

/** A field for text that consists mostly of digits, such as a phone number. */
export const phoneField = (key: string, caption: string) =>
  textField(key, caption, { keyboard: 'tel' })

/** A field with a fixed list of choices. The record stores the index of the chosen name. */
export const choiceField = (key: string, caption: string, names: string[], emptyText = names[0]) =>
  ({
    entry: 'choice',
    key,
    caption,
    items: names.map((name, id) => ({ id, name })),
    emptyText,
  }) satisfies ChoiceField

export const recordField = (
  key: string,
  caption: string,
  nameKey: string,
  basictype: number,
  options: FieldOptions<RecordField> = {},
): RecordField => ({ entry: 'record', key, caption, nameKey, basictype, ...options })

export const dateField = (key: string, caption: string): DateField => ({
  entry: 'date',
  key,
  caption,
})
export const checkboxField = (
  key: string,
  caption: string,
  options: FieldOptions<CheckboxField> = {},
): CheckboxField => ({
  entry: 'mark',
  key,
  caption,
  ...options,
})
export const noteField = (key: string, caption: string): NoteField => ({
  entry: 'note',
  key,
  caption,
})

export const pageField = (
  key: string,
  caption: string,
  options: FieldOptions<PageField> & Pick<PageField, 'value' | 'open'>,
): PageField => ({ entry: 'page', key, caption, ...options })

export const nameField = (caption = '名称') =>
  textField('name', caption, {
    placeholder: '请输入名称',
    isRequired: true,
    requiredMessage: '名称不能为空',
  })
export const memoField = textField('memo', '备注', { placeholder: '请输入内容' })

/** Name, code and the like: the first fields of most forms. */
export const nameAndCodeFields = (nameCaption?: string, codeCaption = '编号') => [
  nameField(nameCaption),
  textField('code', codeCaption, { placeholder: '请输入编号' }),
  textField('pinyin', '拼音编码'),
  textField('orderno', '排序值', { keyboard: 'numeric' }),
]
