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

/** Unused at present. */
export const vBack: ObjectDirective<HTMLElement> = {
  mounted(element) {
    element.onclick = () => undefined
  },
}

/** For tests during development: a click on the element shows the message "win". */
export const vWin: ObjectDirective<HTMLElement> = {
  mounted(element) {
    element.addEventListener('click', () => alert('win'))
  },
}
