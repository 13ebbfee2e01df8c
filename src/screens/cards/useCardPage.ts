import { reactive, ref, shallowRef } from 'vue'
import { useComponent } from '@/framework'

/** What a page hands to the popup that shows a code; the popup ends `show`. */
export interface CodeParam {
  show: boolean
  name: string
  barcode: string
}

interface CardPageOptions<Item> {
  /** Asks the server for the one that the page shows. */
  loadItems: () => Promise<Item[] | undefined>
  notFoundMessage: string
  /** What it is called at the counter, and the code to be scanned there. */
  toCode: (item: Item) => Omit<CodeParam, 'show'>
}

/** A card or a coupon of a customer, as its own page shows it. */
export function useCardPage<Item>({ loadItems, notFoundMessage, toCode }: CardPageOptions<Item>) {
  const record = shallowRef<Item>()
  const failed = ref(false)
  const codeParam = reactive<CodeParam>({ show: false, name: '', barcode: '' })

  const { showTip } = useComponent({}, { showData: () => void load() })

  async function load() {
    failed.value = false
    try {
      const [first] = (await loadItems()) ?? []
      if (first) record.value = first
      else showTip(notFoundMessage)
    } catch {
      failed.value = !record.value
    }
  }

  function btnCouponShowClick() {
    if (record.value) Object.assign(codeParam, toCode(record.value), { show: true })
  }

  return reactive({ record, failed, load, codeParam, btnCouponShowClick })
}

export type CardPageState = ReturnType<typeof useCardPage>
