/** Identifies a card or a customer's stored value. Without a company, it is the one that the user is signed in to. */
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
    /** The history of a card's points, and of its stored value. */
    cardPoints: { param: CardKey }
    cardSaves: { param: CardKey }
    /** The terms of use of a card type. */
    cardMemo: { form: { card_type_id?: number } }
  }
}

export {}
