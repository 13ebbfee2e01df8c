/** Whose card or stored value it is. A customer's own company needs no telling. */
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
    /** Stored value for a card, or for a customer. */
    cardRecharge: { param: CardKey }
    /** One of a customer's cards or coupons; `CONSUMER_TYPE_*` says of which kind. */
    cardView: { form: { consumer_type: number; consumer_id: number } }
    /** What has changed on a card: its points, its money. */
    cardPoints: { param: CardKey }
    cardSaves: { param: CardKey }
    /** What holds for cards of a kind. */
    cardMemo: { form: { card_type_id?: number } }
  }
}

export {}
