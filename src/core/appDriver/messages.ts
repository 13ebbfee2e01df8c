import { lxapp } from '../lxapp'

/** Shows an error that the user has to confirm. The error of an expired sign-in has no message, so nothing is shown. */
export async function showError(message: string) {
  if (message) await lxapp.showError(message)
}
