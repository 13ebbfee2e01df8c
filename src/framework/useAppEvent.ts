import { onBeforeUnmount } from 'vue'
import { createID } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'

/** Runs on some events of the application for as long as the component lives. */
export function useAppEvent(run: () => unknown, ...events: number[]) {
  const id = createID('e')
  lxapp.event.add(id, (event) => (events.includes(event) ? run() : undefined))
  onBeforeUnmount(() => lxapp.event.delete(id))
}
