import IconAddressBook from '~icons/tabler/address-book'
import IconBolt from '~icons/tabler/bolt'
import IconBottle from '~icons/tabler/bottle'
import IconBuildingWarehouse from '~icons/tabler/building-warehouse'
import IconCashBanknote from '~icons/tabler/cash-banknote'
import IconCashRegister from '~icons/tabler/cash-register'
import IconChartBar from '~icons/tabler/chart-bar'
import IconChartDots from '~icons/tabler/chart-dots'
import IconChartLine from '~icons/tabler/chart-line'
import IconChartPie from '~icons/tabler/chart-pie'
import IconChecklist from '~icons/tabler/checklist'
import IconClipboardText from '~icons/tabler/clipboard-text'
import IconCoins from '~icons/tabler/coins'
import IconFilePencil from '~icons/tabler/file-pencil'
import IconHistory from '~icons/tabler/history'
import IconListCheck from '~icons/tabler/list-check'
import IconListDetails from '~icons/tabler/list-details'
import IconPackageExport from '~icons/tabler/package-export'
import IconPackageImport from '~icons/tabler/package-import'
import IconPackages from '~icons/tabler/packages'
import IconReceipt from '~icons/tabler/receipt'
import IconReceiptRefund from '~icons/tabler/receipt-refund'
import IconReceiptYuan from '~icons/tabler/receipt-yuan'
import IconReportMoney from '~icons/tabler/report-money'
import IconSquareMinus from '~icons/tabler/square-minus'
import IconSquarePlus from '~icons/tabler/square-plus'
import IconTransfer from '~icons/tabler/transfer'
import IconTruckReturn from '~icons/tabler/truck-return'
import IconUserDollar from '~icons/tabler/user-dollar'
import IconWallet from '~icons/tabler/wallet'
import type { Component } from 'vue'

/** Icons of the app's functions, e.g. on the home page, each with its colour. */
export const functionIcons: Record<string, [icon: Component, color: string]> = {
  bolt: [IconBolt, '#ff821a'],
  'clipboard-text': [IconClipboardText, '#0a78a3'],
  'receipt-yuan': [IconReceiptYuan, '#0e8262'],
  'truck-return': [IconTruckReturn, '#e5533d'],
  'package-import': [IconPackageImport, '#4a7dff'],
  'package-export': [IconPackageExport, '#8b5cf6'],
  'cash-banknote': [IconCashBanknote, '#d97706'],
  'cash-register': [IconCashRegister, '#0e8262'],
  'square-minus': [IconSquareMinus, '#e5533d'],
  'square-plus': [IconSquarePlus, '#0a78a3'],
  transfer: [IconTransfer, '#4a7dff'],
  receipt: [IconReceipt, '#d97706'],
  coins: [IconCoins, '#0e8262'],
  'list-details': [IconListDetails, '#0e8262'],
  'list-check': [IconListCheck, '#0a78a3'],
  checklist: [IconChecklist, '#4a7dff'],
  history: [IconHistory, '#8b5cf6'],
  'file-pencil': [IconFilePencil, '#646e7b'],
  packages: [IconPackages, '#0a78a3'],
  'user-dollar': [IconUserDollar, '#ff821a'],
  'building-warehouse': [IconBuildingWarehouse, '#8b5cf6'],
  'chart-line': [IconChartLine, '#0e8262'],
  'chart-dots': [IconChartDots, '#4a7dff'],
  bottle: [IconBottle, '#1eb3e0'],
  'address-book': [IconAddressBook, '#646e7b'],
  'chart-pie': [IconChartPie, '#0a78a3'],
  'chart-bar': [IconChartBar, '#4a7dff'],
  'receipt-refund': [IconReceiptRefund, '#e5533d'],
  'report-money': [IconReportMoney, '#d97706'],
  wallet: [IconWallet, '#0e8262'],
}
