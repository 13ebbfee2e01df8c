import { nextTick } from 'vue'
import { createID } from '@/core/comDriver'
import { PAGE_CONTROL_LINKTYPE_PAGE } from '@/core/constants'
import { showPage } from '@/core/appDriver'
import { getWebPage } from '@/server'
import type { PageLink } from '@/server/contract'
import { ComponentPageForm } from './componentPage'
import { PLEASE_WAIT } from './dialogs'
import { createControls, getPageHasHeader } from './pageDesign'

/** A page that was designed on the server. It has no components until `loadData` has loaded the design. */
export class WebPageForm extends ComponentPageForm {
  constructor(page_id: number) {
    const id = `webForm${page_id}${createID('w')}`
    super({ id, page_id }, { hasHeader: false, components: [] })
  }

  async loadData() {
    const design = await this.read(() => this._loadDesign(), PLEASE_WAIT)
    // Without its design, the page only has an empty container. Listing the container in `unloaded` offers a retry.
    const unloadedComponents = design ? [] : this.pageComponents()
    this.unloaded = new Set(unloadedComponents.map(({ componentID }) => componentID))
  }

  async _loadDesign() {
    const page = await getWebPage(Number(this.param.page_id))
    const components = createControls(page ?? {})
    this.description = { hasHeader: getPageHasHeader(components), components }
    if (components.length) await this._showComponents()
    else {
      // Without components, the page would have no back button.
      this.showTip('页面未找到！')
      this.trueClose()
    }
    return this.description
  }

  async _showComponents() {
    await nextTick()
    for (const { hooks } of this.pageComponents()) {
      hooks.loadDefault?.()
      hooks.showData?.({})
    }
  }
}

/** Opens the page to which a tapped picture or text links. Links of other types do nothing. */
export function linkClick(link?: PageLink) {
  if (link?.type === PAGE_CONTROL_LINKTYPE_PAGE)
    void showPage({ page: 'webPage', page_id: link.id })
}
