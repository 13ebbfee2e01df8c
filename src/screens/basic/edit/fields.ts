import type { Basic } from '@/server/contract'
import type { EditState } from './kind'

/** What the phone's keyboard offers first. */
type Keyboard = 'text' | 'tel' | 'email' | 'numeric' | 'decimal'

interface BaseField {
  /** The record's member that is entered. */
  key: string
  caption: string
  /** Told when the field is empty at saving. */
  requiredMessage?: string
  shown?: (editing: EditState) => boolean
  /** What it holds goes to the server as the kind packs it, not under its key. */
  isPackedByKind?: boolean
}

export interface TextField extends BaseField {
  entry: 'text'
  placeholder: string
  keyboard: Keyboard
  /** Marked as one to fill in. */
  isRequired?: boolean
  /** It is scanned, not mended. */
  isBarcode?: boolean
}

export interface ChoiceField extends BaseField {
  entry: 'choice'
  items: { id: number; name: string }[]
  /** Shown while nothing has been chosen. */
  emptyText: string
}

export interface RecordField extends BaseField {
  entry: 'record'
  /** The member that holds the name of what was picked. */
  nameKey: string
  basictype: number
  /** Whose classes are offered. */
  subtype?: (editing: EditState) => number | undefined
  /** Why a record cannot be taken. */
  getRefusal?: (picked: Basic, editing: EditState) => string | false
}

export interface DateField extends BaseField {
  entry: 'date'
}

/** A mark that is on while the member is 1; what is tapped is kept as text. */
export interface CheckboxField extends BaseField {
  entry: 'mark'
}

/** A text of several lines. */
export interface NoteField extends BaseField {
  entry: 'note'
}

/** What has a page or a sheet of its own, which answers the members that it has changed. */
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

/** A line of digits that is no number. */
export const phoneField = (key: string, caption: string) =>
  textField(key, caption, { keyboard: 'tel' })

/** One of a few fixed values, counted from 0. */
export const choiceField = (key: string, caption: string, names: string[], emptyText = names[0]) =>
  ({
    entry: 'choice',
    key,
    caption,
    items: names.map((name, id) => ({ id, name })),
    emptyText,
  }) satisfies ChoiceField

/** Another basic record. */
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

/** A cell that leads to a page. */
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

/** What most records begin with. */
export const commonFields = (nameCaption?: string, codeCaption = '编号') => [
  nameField(nameCaption),
  textField('code', codeCaption, { placeholder: '请输入编号' }),
  textField('pinyin', '拼音编码'),
  textField('orderno', '排序值', { keyboard: 'numeric' }),
]
