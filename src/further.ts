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

/** Everything but the first page. It is loaded in one piece, so that no page has to wait for code of its own. */
Object.assign(icons, furtherIcons)
registerComponents(registry)
registerFormCreator(createForm)
lxapp.posPrinter = posPrinter
listenForScanner()
watchPageRestore()
