import { lxapp } from '../lxapp'

/** Shows an error that the user has to confirm. Errors after an expired sign-in have no message and are not shown. */
export async function showError(message: string) {
  if (message) await lxapp.showError(message)
}
