import type { Basic } from '@/server/contract'
import type { EditState } from './kind'

/** The keyboard that the phone shows for a text field. */
type Keyboard = 'text' | 'tel' | 'email' | 'numeric' | 'decimal'

interface BaseField {
  /** Name of the record's member that this field edits, e.g. 'tel'. */
  key: string
  caption: string
  /** Makes the field required: the user gets this message when saving a record in which the field is empty. */
  requiredMessage?: string
  shown?: (editing: EditState) => boolean
  /** The value is not saved as entered: `Kind.convertForServer` converts it first. */
  isConvertedByKind?: boolean
}

export interface TextField extends BaseField {
  entry: 'text'
  placeholder: string
  keyboard: Keyboard
  /** Only shows the mark of a required field. To make the field required, also set `requiredMessage`. */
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
  /** The member of the edited record that gets the name of the picked record. The member `key` gets the id. */
  nameKey: string
  basictype: number
  /** Only for fields in which a category is picked: the type of the records in this category, e.g. goods. */
  subtype?: (editing: EditState) => number | undefined
  /** Returns a message if the picked record is not allowed here. */
  getRefusal?: (picked: Basic, editing: EditState) => string | undefined
}

export interface DateField extends BaseField {
  entry: 'date'
}

/** A checkbox. It is checked if its value is the number 1 or the text '1'. A tap changes the value to '1' or '0'. */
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
