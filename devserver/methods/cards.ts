import { CARD_STATE_ACTIVE, KVS_BASICTYPE_CARD } from '@/core/constants'
import type { CallerMethods } from './caller'

export const cardMethods: CallerMethods = {
  /** Finds a card by its id, or cards by card number or phone number. With `checkstate`, only active cards. */
  getCardData({ company }, { card_id, searchstr, checkstate }) {
    const sought = searchstr.trim()
    return (company.records[KVS_BASICTYPE_CARD] ?? []).filter(
      ({ id, name, holdertel, state }) =>
        (card_id ? id === card_id : [name, holdertel].includes(sought)) &&
        (!checkstate || state === CARD_STATE_ACTIVE),
    )
  },
}
