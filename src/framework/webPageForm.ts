import { nextTick } from 'vue'
import { createID } from '@/core/comDriver'
import { PAGE_CONTROL_LINKTYPE_PAGE } from '@/core/constants'
import { showPage } from '@/core/appDriver'
import { getWebPage } from '@/server'
import type { PageLink } from '@/server/contract'
import { ComponentPageForm } from './componentPage'
import { PLEASE_WAIT } from './dialogs'
import { createControls, getPageHasHeader } from './pageDesign'

/** A page that was designed on the server; its components come with the design. */
export class WebPageForm extends ComponentPageForm {
  constructor(page_id: number) {
    super(
      { id: `webForm${page_id}${createID('w')}`, page_id },
      { hasHeader: false, components: [] },
    )
  }

  async loadData() {
    const isDrawn = await this.read(async () => {
      const page = await getWebPage(Number(this.param.page_id))
      const components = createControls(page ?? {})
      this.description = { hasHeader: getPageHasHeader(components), components }
      // Without anything to draw there would be no way back either.
      if (!components.length) {
        this.showTip('页面未找到！')
        return this.trueClose()
      }
      await nextTick()
      for (const { hooks } of this.screens()) {
        hooks.loadDefault?.()
        hooks.showData?.({})
      }
      return true
    }, PLEASE_WAIT)
    // The ground on which it would stand offers another try.
    this.unloaded = new Set(isDrawn ? [] : this.screens().map(({ componentID }) => componentID))
  }
}

/** Opens what a block of a designed page links to: another designed page. */
export function linkClick(link?: PageLink) {
  if (link?.type === PAGE_CONTROL_LINKTYPE_PAGE)
    void showPage({ page: 'webPage', page_id: link.id })
}
