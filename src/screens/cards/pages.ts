/**
 * Identifies a card (`card_id`) or a customer's stored money (`client_id`). By default, the company (`tenant_…`) is the
 * one that the user is signed in to.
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
    /**
     * Tops up a card or a customer's stored money. The balance that pays for orders is topped up on the page
     * `rechargeCreate`.
     */
    cardRecharge: { param: CardKey }
    /** One of the customer's cards or coupons. `consumer_type` is one of the constants `CONSUMER_TYPE_*`. */
    cardView: { form: { consumer_type: number; consumer_id: number } }
    /** The history of a card's points. */
    cardPoints: { param: CardKey }
    /** The history of the money stored on a card. */
    cardSaves: { param: CardKey }
    /** The terms of use of a card type. */
    cardMemo: { form: { card_type_id?: number } }
  }
}

export {}
