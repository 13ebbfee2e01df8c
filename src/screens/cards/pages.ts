declare module '@/core/pages' {
  interface Pages {
    rechargeCreate: object
    preferCouponCenter: object
    /** Stored value for a card. */
    cardRecharge: { param: { card_id: number } }
  }
}

export {}
