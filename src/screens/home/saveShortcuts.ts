import { userStorageKey } from '@/core/appDriver'
import { applyLatestResponse } from '@/core/concurrency'
import { setCookie } from '@/core/comDriver'
import { setSystem } from '@/server'

/** The key under which `applyLatestResponse` finds the latest save of the shortcuts. */
const shortcutSaves = {}

/** Saves the chosen shortcuts of the home tab on the server, then on this device. */
export async function saveShortcuts(chosenIds: number[]) {
  // Read now: when the response arrives, another user may be signed in.
  const storageKey = userStorageKey('main_actions')
  const request = setSystem('m_main_config', JSON.stringify(chosenIds))
  // If the user saves twice, the responses can arrive in the wrong order. Only the latest choice may be stored.
  await applyLatestResponse(shortcutSaves, request, () => setCookie(storageKey, chosenIds))
}
