import type { ScreenLoader } from '@/framework'

/** Which tag is which screen component. Its code arrives with the first page that shows it. */
export const registry: Record<string, ScreenLoader> = {
  'lx-header': () => import('@/kit/LxHeader.vue'),
  'lx-container': () => import('@/kit/LxContainer.vue'),
  'lx-page': () => import('@/kit/LxPage.vue'),
  'lx-content': () => import('@/kit/LxContent.vue'),
  'lx-list': () => import('@/kit/LxList.vue'),
  'lx-class-tree': () => import('@/kit/LxClassTree.vue'),
  'lx-submit-bar': () => import('@/kit/LxSubmitBar.vue'),
  'lx-simple-select': () => import('@/kit/LxSimpleSelect.vue'),
  'lx-search': () => import('@/kit/LxSearch.vue'),
  'lx-swiper-bar': () => import('@/kit/LxSwiperBar.vue'),
  'lx-swiper': () => import('@/kit/LxSwiper.vue'),
  'lx-ad': () => import('@/kit/LxAd.vue'),
  'lx-notice-bar': () => import('@/kit/LxNoticeBar.vue'),
  'lx-text-image': () => import('@/kit/LxTextImage.vue'),
  'lx-box': () => import('@/kit/LxBox.vue'),
  'lx-cell-half': () => import('@/kit/LxCellHalf.vue'),
  'lx-cell-panel': () => import('@/kit/LxCellPanel.vue'),
  'lx-operator': () => import('@/kit/LxOperator.vue'),
  'lx-simple-table': () => import('@/kit/LxSimpleTable.vue'),
  'lx-table': () => import('@/kit/LxTable.vue'),
  'lx-number-keyboard': () => import('@/kit/LxNumberKeyboard.vue'),
  'lx-barcode-view': () => import('@/kit/LxBarcodeView.vue'),

  'lx-table-basic-list': () => import('@/screens/basic/LXTableBasicList.vue'),
  'lx-select-app': () => import('@/screens/home/LXSelectApp.vue'),
}
