import { ref, shallowRef, watchEffect } from 'vue'
import { payGatherBill } from '@/bridges/payment'
import { isWeiXin } from '@/core/comDriver'
import { EVENT_BALANCE_CHANGE } from '@/core/constants'
import { isRefusal } from '@/core/http'
import { COMMUNICATING, type Form } from '@/framework'
import { isOnlineMethod, offeredPayMethods, type OnlinePayMethod } from '../ordering/pay/payMethods'
import { validateTopUp, type TopUp } from './topUp'

type Settings = Record<string, unknown>

/**
 * Payment for pages that top up a card or balance: the online payment methods, the selected one (`paymode`), and a
 * function that pays.
 */
export function useTopUp(form: Form, getSettings: () => Settings) {
  const methods = shallowRef<OnlinePayMethod[]>([])
  const paymode = ref<number>()
  watchEffect(() => {
    methods.value = offeredPayMethods(getSettings(), isWeiXin()).filter(isOnlineMethod)
    paymode.value ??= methods.value[0]?.mode
  })

  /**
   * Pays for a top-up. `purpose` identifies the card or balance, e.g. `card_15` for card 15, so that a repeated payment
   * is noticed. `createBill` creates the payment bill on the server and returns its id.
   */
  const pay = (
    purpose: string,
    topUp: TopUp,
    createBill: (accounttype: number) => Promise<number>,
  ) =>
    form.submit(async () => {
      const method = methods.value.find(({ mode }) => mode === paymode.value)
      const inputError = validateTopUp(topUp, method)
      if (inputError) return form.showTip(inputError)
      const accounttype = method!.accounttype
      await payGatherBill(form, {
        purpose,
        accounttype,
        sumto: topUp.price,
        event: EVENT_BALANCE_CHANGE,
        create: () => createBill(accounttype),
      }).catch((error: unknown) => {
        // The server may refuse a payment because its prices have changed, so they are loaded again.
        if (isRefusal(error)) void form.loadComponentData(undefined, false)
        throw error
      })
    }, COMMUNICATING)

  return { methods, paymode, pay }
}
