import { reactive, ref, shallowRef } from 'vue'
import { useComponent } from '@/framework'

/** Content of the popup that shows a code. The popup itself resets `show` when it is closed. */
export interface CodeParam {
  show: boolean
  name: string
  barcode: string
}

interface CardPageOptions<Item> {
  /** Loads the card or coupon from the server, as a list of one. */
  loadItems: () => Promise<Item[] | undefined>
  notFoundMessage: string
  /** The name and the code shown in the popup. */
  getCodeContent: (item: Item) => Omit<CodeParam, 'show'>
}

/** State of the page of one card or coupon: loads it and opens the popup with its code. */
export function useCardPage<Item>({
  loadItems,
  notFoundMessage,
  getCodeContent,
}: CardPageOptions<Item>) {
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
    if (record.value) Object.assign(codeParam, getCodeContent(record.value), { show: true })
  }

  return reactive({ record, failed, load, codeParam, btnCouponShowClick })
}

export type CardPageState = ReturnType<typeof useCardPage>
