import { nextTick } from 'vue'
import { createID } from '@/core/comDriver'
import { PAGE_CONTROL_LINKTYPE_PAGE } from '@/core/constants'
import { showPage } from '@/core/appDriver'
import { getWebPage } from '@/server'
import type { PageLink } from '@/server/contract'
import { ComponentPageForm } from './componentPage'
import { PLEASE_WAIT } from './dialogs'
import { createControls, getPageHasHeader } from './pageDesign'

/** A page that was designed on the server. The design lists its components. */
export class WebPageForm extends ComponentPageForm {
  constructor(page_id: number) {
    super(
      { id: `webForm${page_id}${createID('w')}`, page_id },
      { hasHeader: false, components: [] },
    )
  }

  async loadData() {
    const isLoaded = await this.read(() => this._loadDesign(), PLEASE_WAIT)
    if (isLoaded) {
      this.unloaded = new Set()
      return
    }
    // The page only consists of an empty container. It offers a retry, because it is listed in `unloaded`.
    const componentIDs = this.screens().map(({ componentID }) => componentID)
    this.unloaded = new Set(componentIDs)
  }

  /**
   * Loads the design and draws its components. Closes the page if there are none. Always returns true, so that the
   * caller can tell this from a failure: after an error, `read` returns undefined.
   */
  async _loadDesign() {
    const page = await getWebPage(Number(this.param.page_id))
    const components = createControls(page ?? {})
    this.description = { hasHeader: getPageHasHeader(components), components }
    // An empty page would not even have a back button.
    if (!components.length) {
      this.showTip('页面未找到！')
      this.trueClose()
      return true
    }
    await nextTick()
    for (const { hooks } of this.screens()) {
      hooks.loadDefault?.()
      hooks.showData?.({})
    }
    return true
  }
}

/**
 * Called for a tap on a picture or text of a page that was designed on the server. Opens the page that it links to;
 * other links do nothing.
 */
export function linkClick(link?: PageLink) {
  if (link?.type === PAGE_CONTROL_LINKTYPE_PAGE)
    void showPage({ page: 'webPage', page_id: link.id })
}
