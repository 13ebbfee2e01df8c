import { DatePicker, Picker } from 'vant'
import { dateTimeToStamp, formatDate, stringToStamp, type Stamp } from '@/core/comDriver'
import { formatStamp, formatStampDate } from '@/core/filters'
import { askIn } from '@/framework'
import MomentSheet from './DateTimeSheet.vue'
import PickerSheet from './PickerSheet.vue'

const minDate = new Date(1940, 0, 1)
const maxDate = new Date(2099, 11, 31)

/** Lets the operator choose a day and answers its midnight; nothing when they leave it. */
export async function pickDay(title: string, stamp: Stamp = 0): Promise<Stamp | undefined> {
  const modelValue = (formatStampDate(stamp) || formatDate(new Date())).split('-')
  const options = { title, modelValue, minDate, maxDate }
  const day = await askIn<string[]>(PickerSheet, { picker: DatePicker, options })
  return day && stringToStamp(day.join('-'))
}

/** Lets the operator choose a day and a time; nothing when they leave it. */
export async function pickDateTime(title: string, stamp: Stamp): Promise<Stamp | undefined> {
  const moment = formatStamp(stamp || Date.now() / 1000).split(' ')
  const chosen = await askIn<string>(MomentSheet, { title, moment, minDate, maxDate })
  return chosen === undefined ? undefined : dateTimeToStamp(new Date(chosen))
}

/** A wheel of a few names, which stands at the place of one. */
const wheelOptions = (title: string, names: string[], place: number) => ({
  title,
  columns: names.map((text, value) => ({ text, value })),
  modelValue: [place],
})

/** Lets the operator choose one of a few names and answers its place. */
export async function pickIndex(title: string, names: string[], place = 0) {
  const options = wheelOptions(title, names, place)
  const [chosen] = (await askIn<number[]>(PickerSheet, { picker: Picker, options })) ?? []
  return chosen
}

/** Lets the operator turn to one of a few names. Its place is taken at once, so there is nothing to cancel. */
export function showWheel(
  title: string,
  names: string[],
  place: number,
  onTurn: (place: number) => void,
) {
  const onChange = ({ selectedValues: [turned] }: { selectedValues: number[] }) => onTurn(turned)
  // A wheel that still turns has come to rest before its sheet is gone.
  const liveOptions = { cancelButtonText: '', swipeDuration: 200, onChange }
  void askIn(PickerSheet, {
    picker: Picker,
    options: { ...wheelOptions(title, names, place), ...liveOptions },
  })
}
