import { reactive, ref, shallowRef } from 'vue'
import { useComponent } from '@/framework'

/** What a page hands to the popup that shows a code; the popup ends `show`. */
export interface CodeParam {
  show: boolean
  name: string
  barcode: string
}

interface Kind<Held> {
  /** Asks the server for the one that the page shows. */
  find: () => Promise<Held[] | undefined>
  missing: string
  /** What it is called at the counter, and the code to be scanned there. */
  code: (held: Held) => Omit<CodeParam, 'show'>
}

/** A card or a coupon of a customer, as its own page shows it. */
export function useHolding<Held>({ find, missing, code }: Kind<Held>) {
  const held = shallowRef<Held>()
  const failed = ref(false)
  const codeParam = reactive<CodeParam>({ show: false, name: '', barcode: '' })

  const { showTip } = useComponent({}, { showData: () => void load() })

  async function load() {
    failed.value = false
    try {
      const [first] = (await find()) ?? []
      if (first) held.value = first
      else showTip(missing)
    } catch {
      failed.value = !held.value
    }
  }

  function btnCouponShowClick() {
    if (held.value) Object.assign(codeParam, code(held.value), { show: true })
  }

  return reactive({ held, failed, load, codeParam, btnCouponShowClick })
}

export type Holding = ReturnType<typeof useHolding>
