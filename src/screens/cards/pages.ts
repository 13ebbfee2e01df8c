/**
 * Identifies a card (`card_id`) or the stored value of a customer (`client_id`). The company (`tenant_…`) can be left
 * out if the user is signed in to it.
 */
interface CardKey {
  tenant_id?: number
  tenant_app_id?: number
  client_id?: number
  card_id?: number
}

declare module '@/core/pages' {
  interface Pages {
    rechargeCreate: object
    preferCouponCenter: object
    /** Tops up the stored value of a card or of a customer. */
    cardRecharge: { param: CardKey }
    /** One of the customer's cards or coupons. `consumer_type` is one of the constants `CONSUMER_TYPE_*`. */
    cardView: { form: { consumer_type: number; consumer_id: number } }
    /** The history of a card's points. */
    cardPoints: { param: CardKey }
    /** The history of a card's stored value. */
    cardSaves: { param: CardKey }
    /** The terms of use of a card type. */
    cardMemo: { form: { card_type_id?: number } }
  }
}

export {}
