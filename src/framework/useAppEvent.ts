import { inject, onBeforeUnmount } from 'vue'
import { createID } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { formKey } from './screen'

/** Calls `run` for the given events of the event bus, as long as the component exists and its page is open. */
export function useAppEvent(run: () => unknown, ...events: number[]) {
  const id = createID('e')
  const form = inject(formKey, undefined)
  lxapp.event.add(id, (event) => {
    const isPageOpen = !form || form.isOpen
    if (isPageOpen && events.includes(event)) return run()
  })
  onBeforeUnmount(() => lxapp.event.delete(id))
}
