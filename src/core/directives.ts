import type { ObjectDirective } from 'vue'
import { container } from './platform/container'

/** A remote picture, in the container from the phone's own copy once it has one. */
export const vCache: ObjectDirective<HTMLImageElement, string | undefined> = {
  async mounted(image, { value: address }) {
    if (!address) return
    image.src = (await container.bridge?.cacheImage(address)) || address
  },
}

/** Takes an element's own click away. */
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
