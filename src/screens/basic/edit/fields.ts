import type { Basic } from '@/server/contract'
import type { Editing } from './kind'

/** What the phone's keyboard offers first. */
type Keyboard = 'text' | 'tel' | 'email' | 'numeric' | 'decimal'

interface Base {
  /** The record's member that is entered. */
  key: string
  caption: string
  /** Told when the field is empty at saving. */
  must?: string
  shown?: (editing: Editing) => boolean
  /** What it holds goes to the server as the kind packs it, not under its key. */
  packed?: boolean
}

export interface TextField extends Base {
  entry: 'text'
  placeholder: string
  keyboard: Keyboard
  /** Marked as one to fill in. */
  star?: boolean
  /** It is scanned, not mended. */
  code?: boolean
}

export interface ChoiceField extends Base {
  entry: 'choice'
  items: { id: number; name: string }[]
  /** Shown while nothing has been chosen. */
  initial: string
}

export interface RecordField extends Base {
  entry: 'record'
  /** The member that holds the name of what was picked. */
  shows: string
  basictype: number
  /** Whose classes are offered. */
  subtype?: (editing: Editing) => number | undefined
  /** Why a record cannot be taken. */
  refuse?: (picked: Basic, editing: Editing) => string | false
}

export interface DateField extends Base {
  entry: 'date'
}

/** A mark that is on while the member is 1; what is tapped is kept as text. */
export interface MarkField extends Base {
  entry: 'mark'
}

/** A text of several lines. */
export interface NoteField extends Base {
  entry: 'note'
}

/** What has a page or a sheet of its own, which answers the members that it has changed. */
export interface PageField extends Base {
  entry: 'page'
  value: (editing: Editing) => string
  open: (editing: Editing) => Promise<object | undefined>
}

export type Field =
  TextField | ChoiceField | RecordField | DateField | MarkField | NoteField | PageField

type More<Kind extends Field> = Partial<Omit<Kind, 'entry' | 'key' | 'caption'>>

export const text = (key: string, caption: string, more: More<TextField> = {}): TextField => ({
  entry: 'text',
  key,
  caption,
  placeholder: `请输入${caption}`,
  keyboard: 'text',
  ...more,
})

/** A line of digits that is no number. */
export const phone = (key: string, caption: string) => text(key, caption, { keyboard: 'tel' })

/** One of a few fixed values, counted from 0. */
export const choice = (key: string, caption: string, names: string[], initial = names[0]) =>
  ({
    entry: 'choice',
    key,
    caption,
    items: names.map((name, id) => ({ id, name })),
    initial,
  }) satisfies ChoiceField

/** Another basic record. */
export const record = (
  key: string,
  caption: string,
  shows: string,
  basictype: number,
  more: More<RecordField> = {},
): RecordField => ({ entry: 'record', key, caption, shows, basictype, ...more })

export const date = (key: string, caption: string): DateField => ({ entry: 'date', key, caption })
export const mark = (key: string, caption: string, more: More<MarkField> = {}): MarkField => ({
  entry: 'mark',
  key,
  caption,
  ...more,
})
export const note = (key: string, caption: string): NoteField => ({ entry: 'note', key, caption })

/** A cell that leads to a page. */
export const page = (
  key: string,
  caption: string,
  more: More<PageField> & Pick<PageField, 'value' | 'open'>,
): PageField => ({ entry: 'page', key, caption, ...more })

export const name = (caption = '名称') =>
  text('name', caption, { placeholder: '请输入名称', star: true, must: '名称不能为空' })
export const memo = text('memo', '备注', { placeholder: '请输入内容' })

/** What most records begin with. */
export const head = (nameCaption?: string, codeCaption = '编号') => [
  name(nameCaption),
  text('code', codeCaption, { placeholder: '请输入编号' }),
  text('pinyin', '拼音编码'),
  text('orderno', '排序值', { keyboard: 'numeric' }),
]
