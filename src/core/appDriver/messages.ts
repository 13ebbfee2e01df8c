import { lxapp } from '../lxapp'

/** Shows an error that the user has to confirm. An empty message, as after an expired sign-in, shows nothing. */
export async function showError(message: string) {
  if (message) await lxapp.showError(message)
}
