import { ref, shallowRef, watchEffect } from 'vue'
import { payGatherBill } from '@/bridges/payment'
import { isWeiXin } from '@/core/comDriver'
import { EVENT_BALANCE_CHANGE } from '@/core/constants'
import { isRefusal } from '@/core/http'
import { COMMUNICATING, type Form } from '@/framework'
import { isOnline, offeredWays, type OnlineWay } from '../ordering/pay/payWays'
import { faultOf, type TopUp } from './topUp'

type Settings = Record<string, unknown>

/** The ways to pay for a top-up, the first of them chosen, and the payment itself. */
export function useTopUp(form: Form, settings: () => Settings) {
  const ways = shallowRef<OnlineWay[]>([])
  const paymode = ref<number>()
  watchEffect(() => {
    ways.value = offeredWays(settings(), isWeiXin()).filter(isOnline)
    paymode.value ??= ways.value[0]?.mode
  })

  return {
    ways,
    paymode,
    /** `create` has the server make the payment bill of what is topped up. */
    pay: (purpose: string, topUp: TopUp, create: (accounttype: number) => Promise<number>) =>
      form.submit(async () => {
        const way = ways.value.find(({ mode }) => mode === paymode.value)
        const fault = faultOf(topUp, way)
        if (fault) return form.showTip(fault)
        const accounttype = way!.accounttype
        await payGatherBill(form, {
          purpose,
          accounttype,
          sumto: topUp.price,
          event: EVENT_BALANCE_CHANGE,
          create: () => create(accounttype),
        }).catch((error: unknown) => {
          // What was refused may have changed: a price, the ways to pay.
          if (isRefusal(error)) void form.loadComponentData(undefined, false)
          throw error
        })
      }, COMMUNICATING),
  }
}
