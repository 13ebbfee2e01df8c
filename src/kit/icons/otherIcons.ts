import IconShare from '~icons/tabler/share'
import IconBackspace from '~icons/tabler/backspace'
import IconPlayerPlay from '~icons/tabler/player-play'
import IconAdjustmentsHorizontal from '~icons/tabler/adjustments-horizontal'
import IconAlertCircle from '~icons/tabler/alert-circle'
import IconArrowBack from '~icons/tabler/arrow-back'
import IconArrowBackUp from '~icons/tabler/arrow-back-up'
import IconArrowRight from '~icons/tabler/arrow-right'
import IconBarcode from '~icons/tabler/barcode'
import IconBasket from '~icons/tabler/basket'
import IconBell from '~icons/tabler/bell'
import IconBluetooth from '~icons/tabler/bluetooth'
import IconBrandAlipay from '~icons/tabler/brand-alipay'
import IconBrandWechat from '~icons/tabler/brand-wechat'
import IconBuildingBank from '~icons/tabler/building-bank'
import IconCamera from '~icons/tabler/camera'
import IconCards from '~icons/tabler/cards'
import IconCash from '~icons/tabler/cash'
import IconCashBanknote from '~icons/tabler/cash-banknote'
import IconCategory from '~icons/tabler/category'
import IconCheck from '~icons/tabler/check'
import IconChecks from '~icons/tabler/checks'
import IconCircleCheck from '~icons/tabler/circle-check'
import IconCircleX from '~icons/tabler/circle-x'
import IconClipboardCheck from '~icons/tabler/clipboard-check'
import IconClockExclamation from '~icons/tabler/clock-exclamation'
import IconCoinYuan from '~icons/tabler/coin-yuan'
import IconCopy from '~icons/tabler/copy'
import IconCreditCard from '~icons/tabler/credit-card'
import IconCurrencyYuan from '~icons/tabler/currency-yuan'
import IconDeviceFloppy from '~icons/tabler/device-floppy'
import IconDeviceMobile from '~icons/tabler/device-mobile'
import IconDiscount from '~icons/tabler/discount'
import IconDots from '~icons/tabler/dots'
import IconFileInvoice from '~icons/tabler/file-invoice'
import IconFlask from '~icons/tabler/flask'
import IconHeart from '~icons/tabler/heart'
import IconHeartFilled from '~icons/tabler/heart-filled'
import IconHelp from '~icons/tabler/help'
import IconHome from '~icons/tabler/home'
import IconHome2 from '~icons/tabler/home-2'
import IconId from '~icons/tabler/id'
import IconIdBadge2 from '~icons/tabler/id-badge-2'
import IconLayoutGrid from '~icons/tabler/layout-grid'
import IconLayoutList from '~icons/tabler/layout-list'
import IconListSearch from '~icons/tabler/list-search'
import IconMail from '~icons/tabler/mail'
import IconMapPin from '~icons/tabler/map-pin'
import IconMenu2 from '~icons/tabler/menu-2'
import IconMessageCircle from '~icons/tabler/message-circle'
import IconMinus from '~icons/tabler/minus'
import IconPackage from '~icons/tabler/package'
import IconPencil from '~icons/tabler/pencil'
import IconQrcode from '~icons/tabler/qrcode'
import IconReceipt from '~icons/tabler/receipt'
import IconReceiptYuan from '~icons/tabler/receipt-yuan'
import IconRefresh from '~icons/tabler/refresh'
import IconReportAnalytics from '~icons/tabler/report-analytics'
import IconRotate from '~icons/tabler/rotate'
import IconSettings from '~icons/tabler/settings'
import IconSquareRoundedPlus from '~icons/tabler/square-rounded-plus'
import IconStar from '~icons/tabler/star'
import IconSwitchHorizontal from '~icons/tabler/switch-horizontal'
import IconThumbUp from '~icons/tabler/thumb-up'
import IconTicketOff from '~icons/tabler/ticket-off'
import IconTrash from '~icons/tabler/trash'
import IconTruck from '~icons/tabler/truck'
import IconTruckDelivery from '~icons/tabler/truck-delivery'
import IconUserCircle from '~icons/tabler/user-circle'
import IconWallet from '~icons/tabler/wallet'
import IconX from '~icons/tabler/x'
import IconZoomIn from '~icons/tabler/zoom-in'

/** Icons that are loaded after the first page, together with `further.ts`. */
export default {
  more: IconDots,
  adds: IconSquareRoundedPlus,
  barcode: IconBarcode,
  qrcode: IconQrcode,
  points: IconStar,
  camera: IconCamera,
  email: IconMail,
  chat: IconMessageCircle,
  success: IconCircleCheck,
  system: IconSettings,
  recharge: IconWallet,
  topup: IconCoinYuan,
  follow: IconHeart,
  set: IconAdjustmentsHorizontal,
  confirm: IconCheck,
  dec: IconMinus,
  money: IconCurrencyYuan,
  'coupon-used': IconTicketOff,
  save: IconDeviceFloppy,
  check: IconClipboardCheck,
  'coupon-due': IconClockExclamation,
  clear: IconCircleX,
  confirms: IconChecks,
  withdraw: IconCashBanknote,
  cardVoucher: IconDiscount,
  fail: IconAlertCircle,
  compile: IconPencil,
  doubt: IconHelp,
  refresh: IconRefresh,
  bluetooth: IconBluetooth,
  me: IconUserCircle,
  cardPackage: IconCards,
  supply: IconTruckDelivery,
  trashcan: IconTrash,
  class: IconCategory,
  bill: IconFileInvoice,
  menu: IconMenu2,
  mobile: IconDeviceMobile,
  copy: IconCopy,
  next: IconArrowRight,
  groom: IconThumbUp,
  home: IconHome,
  secondsearch: IconZoomIn,
  searchto: IconListSearch,
  followa: IconHeartFilled,
  return: IconArrowBackUp,
  message: IconBell,
  card: IconId,
  supplya: IconTruck,
  WeChat: IconBrandWechat,
  balance: IconWallet,
  Alipay: IconBrandAlipay,
  accounts: IconBuildingBank,
  bank3: IconCreditCard,
  bank2: IconBuildingBank,
  bank1: IconCash,
  payment: IconCash,
  paid: IconReceiptYuan,
  tick: IconCheck,
  shezhi: IconSettings,
  close: IconX,
  delete: IconTrash,
  test: IconFlask,
  openCard: IconIdBadge2,
  home1: IconHome2,
  inventory1: IconPackage,
  report1: IconReportAnalytics,
  my: IconUserCircle,
  sales1: IconBasket,
  layouts: IconLayoutList,
  switchlayout: IconSwitchHorizontal,
  layout: IconLayoutGrid,
  'layouts-copy': IconLayoutList,
  reset: IconRotate,
  reconciliation: IconReceipt,
  returns: IconArrowBack,
  dingwei: IconMapPin,
  lajitong: IconTrash,
  demo: IconPlayerPlay,
  backspace: IconBackspace,
  share: IconShare,
}
