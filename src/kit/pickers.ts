import { DatePicker, Picker } from 'vant'
import { dateTimeToStamp, formatDate, stringToStamp, type Stamp } from '@/core/comDriver'
import { formatStamp, formatStampDate } from '@/core/filters'
import { askIn } from '@/framework'
import DateTimeSheet from './DateTimeSheet.vue'
import PickerSheet from './PickerSheet.vue'

const minDate = new Date(1940, 0, 1)
const maxDate = new Date(2099, 11, 31)

/** Asks for a date. Returns the time stamp of its midnight, or undefined if the user cancels. */
export async function pickDay(title: string, stamp: Stamp = 0): Promise<Stamp | undefined> {
  const initialDate = formatStampDate(stamp) || formatDate(new Date())
  const options = { title, modelValue: initialDate.split('-'), minDate, maxDate }
  const day = await askIn<string[]>(PickerSheet, { picker: DatePicker, options })
  return day ? stringToStamp(day.join('-')) : undefined
}

export async function pickDateTime(title: string, stamp: Stamp): Promise<Stamp | undefined> {
  const dateTime = formatStamp(stamp || Date.now() / 1000).split(' ')
  const chosen = await askIn<string>(DateTimeSheet, { title, dateTime, minDate, maxDate })
  return chosen === undefined ? undefined : dateTimeToStamp(new Date(chosen))
}

/** Options for Vant's picker with one wheel of names. `index` is the position of the selected name. */
const wheelOptions = (title: string, names: string[], index: number) => ({
  title,
  columns: names.map((text, value) => ({ text, value })),
  modelValue: [index],
})

/** Lets the user pick one of a few names. Returns its index, or undefined if the user cancels. */
export async function pickIndex(title: string, names: string[], index = 0) {
  const options = wheelOptions(title, names, index)
  const selectedValues = await askIn<number[]>(PickerSheet, { picker: Picker, options })
  return selectedValues?.[0]
}

/** Shows a wheel with a few names. Each turn calls `onTurn` immediately, so there is no cancel button. */
export function showWheel(
  title: string,
  names: string[],
  index: number,
  onTurn: (index: number) => void,
) {
  const options = {
    ...wheelOptions(title, names, index),
    cancelButtonText: '',
    // Stops the wheel before its sheet has closed. Otherwise, the user's last choice would be lost.
    swipeDuration: 200,
    onChange: (event: { selectedValues: number[] }) => onTurn(event.selectedValues[0]),
  }
  void askIn(PickerSheet, { picker: Picker, options })
}
