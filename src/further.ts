import { posPrinter } from '@/bridges/posPrinter'
import { lxapp } from '@/core/lxapp'
import { registerFormCreator } from '@/forms'
import { createForm } from '@/forms/createForm'
import { registerComponents } from '@/framework'
import { watchPageRestore } from '@/framework/pageRestore'
import { listenForScanner } from '@/framework/scanner'
import { icons } from '@/kit/icons/icons'
import furtherIcons from '@/kit/icons/otherIcons'
import { registry } from './registry'

/** All that follows the first page. It arrives as one file: no page waits for code of its own. */
Object.assign(icons, furtherIcons)
registerComponents(registry)
registerFormCreator(createForm)
lxapp.posPrinter = posPrinter
listenForScanner()
watchPageRestore()
