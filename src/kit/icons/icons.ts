import IconAddressBook from '~icons/tabler/address-book'
import IconArrowsExchange from '~icons/tabler/arrows-exchange'
import IconChartBar from '~icons/tabler/chart-bar'
import IconChevronLeft from '~icons/tabler/chevron-left'
import IconChevronRight from '~icons/tabler/chevron-right'
import IconClipboardList from '~icons/tabler/clipboard-list'
import IconEdit from '~icons/tabler/edit'
import IconFilter from '~icons/tabler/filter'
import IconHome from '~icons/tabler/home'
import IconInfoCircle from '~icons/tabler/info-circle'
import IconPackages from '~icons/tabler/packages'
import IconPlus from '~icons/tabler/plus'
import IconPrinter from '~icons/tabler/printer'
import IconScan from '~icons/tabler/scan'
import IconSearch from '~icons/tabler/search'
import IconShoppingBag from '~icons/tabler/shopping-bag'
import IconUser from '~icons/tabler/user'
import IconLock from '~icons/tabler/lock'
import IconEye from '~icons/tabler/eye'
import IconEyeOff from '~icons/tabler/eye-off'
import IconBuildingStore from '~icons/tabler/building-store'
import IconCircleMinus from '~icons/tabler/circle-minus'
import IconCirclePlus from '~icons/tabler/circle-plus'
import IconShoppingCart from '~icons/tabler/shopping-cart'
import IconTicket from '~icons/tabler/ticket'
import { shallowReactive, type Component } from 'vue'

/** The loaded icons by name. These ones are loaded with the first page. `further.ts` adds those of `otherIcons.ts`. */
export const icons = shallowReactive<Record<string, Component>>({
  search: IconSearch,
  editor: IconEdit,
  add: IconPlus,
  selectApp: IconArrowsExchange,
  arrow: IconChevronRight,
  back: IconChevronLeft,
  address: IconAddressBook,
  sweep: IconScan,
  screening: IconFilter,
  aboutus: IconInfoCircle,
  ito: IconUser,
  hometo: IconHome,
  inventory: IconPackages,
  report: IconChartBar,
  print: IconPrinter,
  sales: IconShoppingBag,
  order: IconClipboardList,
  deca: IconCircleMinus,
  adda: IconCirclePlus,
  cart: IconShoppingCart,
  'coupon-new': IconTicket,
  name: IconUser,
  password: IconLock,
  show: IconEye,
  hide: IconEyeOff,
  shop: IconBuildingStore,
})
