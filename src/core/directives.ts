import type { ObjectDirective } from 'vue'
import { container } from './platform/container'

/** Shows a picture from the internet. In the installed phone app, the picture is cached on the phone. */
export const vCache: ObjectDirective<HTMLImageElement, string | undefined> = {
  async mounted(image, { value: url }) {
    if (!url) return
    const cachedUrl = await container.bridge?.cacheImage(url)
    image.src = cachedUrl || url
  },
}

const ignoreClick = () => undefined
/** Disables the element's `onclick` handler. Handlers that were added with `addEventListener` still run. */
export const vBack: ObjectDirective<HTMLElement> = {
  mounted(element) {
    element.onclick = ignoreClick
  },
}

const showTestMessage = () => alert('win')
/** Shows a test message when the element is clicked. */
export const vWin: ObjectDirective<HTMLElement> = {
  mounted(element) {
    element.addEventListener('click', showTestMessage)
  },
}
