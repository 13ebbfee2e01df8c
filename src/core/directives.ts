import type { ObjectDirective } from 'vue'
import { container } from './platform/container'

/** Shows a remote picture. Inside the container, the copy that is cached on the phone is used if there is one. */
export const vCache: ObjectDirective<HTMLImageElement, string | undefined> = {
  async mounted(image, { value: address }) {
    if (!address) return
    image.src = (await container.bridge?.cacheImage(address)) || address
  },
}

/** Replaces the element's `onclick` handler by one that does nothing. Handlers of `addEventListener` still run. */
export const vBack: ObjectDirective<HTMLElement> = {
  mounted(element) {
    element.onclick = () => undefined
  },
}

export const vWin: ObjectDirective<HTMLElement> = {
  mounted(element) {
    element.addEventListener('click', () => alert('win'))
  },
}
