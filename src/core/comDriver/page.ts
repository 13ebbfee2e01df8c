import { lxapp } from '../lxapp'

export const app = lxapp

/** Whether a page of this name is open, seen or not. */
export const checkPageOpened = (name: string) => lxapp.view.main.pages.includes(name)
