declare module '@/core/pages' {
  interface Pages {
    rechargeCreate: object
    preferCouponCenter: object
    /** Stored value for a card. */
    cardRecharge: { param: { card_id: number } }
    /** One of a customer's cards or coupons; `CONSUMER_TYPE_*` says of which kind. */
    cardView: { param: { consumer_type: number; consumer_id: number } }
    /** What has changed on a card: its points, its money. */
    cardPoints: { param: { card_id: number } }
    cardSaves: { param: { card_id: number } }
    /** What holds for cards of a kind. */
    cardMemo: { param: { card_type_id?: number } }
  }
}

export {}
