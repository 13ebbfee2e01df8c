/*
 * Maps the number of a record type to the `Kind` that says how such records are shown in the form,
 * checked and converted. Filling, checking and saving a record each look the kind up again through
 * `recordKindOf`. Some types share one object, e.g. `nameOnly` or `shop`, so a change to it
 * affects every type listed with it.
 */
import {
  KVS_BASICTYPE_ACCOUNT,
  KVS_BASICTYPE_AREA,
  KVS_BASICTYPE_ASSIGN,
  KVS_BASICTYPE_BILL_TAG,
  KVS_BASICTYPE_BRANCH,
  KVS_BASICTYPE_BRAND,
  KVS_BASICTYPE_CLIENT_KIND,
  KVS_BASICTYPE_CLIENT_SERVICE,
  KVS_BASICTYPE_CUSTOMER,
  KVS_BASICTYPE_EXPRESS,
  KVS_BASICTYPE_JOIN,
  KVS_BASICTYPE_PERSON,
  KVS_BASICTYPE_POSITION,
  KVS_BASICTYPE_PROP,
  KVS_BASICTYPE_PROVIDER,
  KVS_BASICTYPE_SHOP,
  KVS_BASICTYPE_STOCK,
  KVS_BASICTYPE_WARE,
  KVS_BASICTYPE_WARE_TAG,
} from '@/core/constants'
import type { Kind } from '../kind'
import { category, clientKind, nameOnly, property } from './lists'
import { account, area, branch, person, position, warehouse } from './organisation'
import { customer, express, provider, shop } from './partners'
import { ware } from './ware'

const kinds: Record<number, Kind | undefined> = {
  [KVS_BASICTYPE_WARE]: ware,
  [KVS_BASICTYPE_ASSIGN]: category,
  [KVS_BASICTYPE_PROP]: property,
  [KVS_BASICTYPE_BRAND]: nameOnly,
  [KVS_BASICTYPE_WARE_TAG]: nameOnly,
  [KVS_BASICTYPE_BILL_TAG]: nameOnly,
  [KVS_BASICTYPE_CLIENT_KIND]: clientKind,
  [KVS_BASICTYPE_CLIENT_SERVICE]: nameOnly,

  [KVS_BASICTYPE_CUSTOMER]: customer,
  [KVS_BASICTYPE_PROVIDER]: provider,
  [KVS_BASICTYPE_EXPRESS]: express,
  [KVS_BASICTYPE_SHOP]: shop,
  [KVS_BASICTYPE_JOIN]: shop,

  [KVS_BASICTYPE_STOCK]: warehouse,
  [KVS_BASICTYPE_POSITION]: position,
  [KVS_BASICTYPE_AREA]: area,
  [KVS_BASICTYPE_PERSON]: person,
  [KVS_BASICTYPE_BRANCH]: branch,
  [KVS_BASICTYPE_ACCOUNT]: account,
}

/**
 * Shared by all types without an entry, so it must not be modified. As it has no cards or extra
 * keys, only the common members such as `code` and `memo` are saved besides the type and ids.
 */
const emptyKind: Kind = { cards: [] }

/** Returns how the records of a type are edited. Types that are not listed above get an empty form. */
export const recordKindOf = (basictype: number): Kind => kinds[basictype] ?? emptyKind
