import type { Basic } from '@/server/contract'
import type { EditState } from './kind'

/** The keyboard that the phone opens. */
type Keyboard = 'text' | 'tel' | 'email' | 'numeric' | 'decimal'

interface BaseField {
  /** The name of the value in the record. */
  key: string
  caption: string
  /** For a required field: the message if it is empty when saving. */
  requiredMessage?: string
  shown?: (editing: EditState) => boolean
  /** The value is sent by the `pack` function of the record's kind, not under its key. */
  isPackedByKind?: boolean
}

export interface TextField extends BaseField {
  entry: 'text'
  placeholder: string
  keyboard: Keyboard
  /** Shows the mark of a required field. The check itself is `requiredMessage`. */
  isRequired?: boolean
  /** A barcode: a scan replaces the whole text. */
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
  /** The key under which the name of the picked record is stored. */
  nameKey: string
  basictype: number
  /** For a field that picks a class: the basic type that these classes group. */
  subtype?: (editing: EditState) => number | undefined
  /** Returns a message if this record must not be picked. */
  getRefusal?: (picked: Basic, editing: EditState) => string | false
}

export interface DateField extends BaseField {
  entry: 'date'
}

/** A checkbox: 1 is on. A tap stores the text '1' or '0', which the server accepts as well. */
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

/** Digits that are not a number, such as a phone number. */
export const phoneField = (key: string, caption: string) =>
  textField(key, caption, { keyboard: 'tel' })

/** A choice from a fixed list. The stored value is the index in `names`. */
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

/** The first fields of most forms. */
export const commonFields = (nameCaption?: string, codeCaption = '编号') => [
  nameField(nameCaption),
  textField('code', codeCaption, { placeholder: '请输入编号' }),
  textField('pinyin', '拼音编码'),
  textField('orderno', '排序值', { keyboard: 'numeric' }),
]
