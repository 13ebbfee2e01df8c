import { lxapp } from '../lxapp'

/** Shows a message that wants an answer; an empty one, as after an expired sign-in, shows nothing. */
export async function showError(message: string) {
  if (message) await lxapp.showError(message)
}
