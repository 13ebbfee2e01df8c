import { inject, onBeforeUnmount } from 'vue'
import { createID } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { formKey } from './screen'

/** Calls `run` for the given events of the event bus, as long as the component exists and its page is open. */
export function useAppEvent(run: () => unknown, ...events: number[]) {
  const id = createID('e')
  const form = inject(formKey, undefined)
  const isRelevant = (event: number) => events.includes(event) && (!form || form.isOpen)
  lxapp.event.add(id, (event) => (isRelevant(event) ? run() : undefined))
  onBeforeUnmount(() => lxapp.event.delete(id))
}
