import { reactive, ref, shallowRef } from 'vue'
import { useComponent } from '@/framework'

/** What the popup `LXCardCode` shows: a name, and a text as QR code and barcode. Closing it sets `show` to false. */
export interface CodeParam {
  show: boolean
  name: string
  barcode: string
}

interface CardPageOptions<Item> {
  /** Loads the card or coupon. The server returns a list with one entry, or an empty one if it does not exist. */
  loadItems: () => Promise<Item[] | undefined>
  notFoundMessage: string
  /** What the popup with the QR code and barcode shows for this card or coupon. */
  getCodeContent: (item: Item) => Omit<CodeParam, 'show'>
}

/** Loads the card or coupon of a page, and controls the popup with its QR code and barcode. */
export function useCardPage<Item>({
  loadItems,
  notFoundMessage,
  getCodeContent,
}: CardPageOptions<Item>) {
  const record = shallowRef<Item>()
  const failed = ref(false)
  const codeParam = reactive<CodeParam>({ show: false, name: '', barcode: '' })

  const { showTip } = useComponent({}, { showData: () => void loadRecord() })

  async function loadRecord() {
    failed.value = false
    try {
      const [first] = (await loadItems()) ?? []
      if (first) record.value = first
      else showTip(notFoundMessage)
    } catch {
      const isNothingShown = !record.value
      failed.value = isNothingShown
    }
  }

  function btnCouponShowClick() {
    if (!record.value) return
    Object.assign(codeParam, getCodeContent(record.value))
    codeParam.show = true
  }

  return reactive({ record, failed, loadRecord, codeParam, btnCouponShowClick })
}

export type CardPageState = ReturnType<typeof useCardPage>
