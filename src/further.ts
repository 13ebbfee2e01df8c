import { posPrinter } from '@/bridges/posPrinter'
import { lxapp } from '@/core/lxapp'
import { registerForms } from '@/forms'
import { createForm } from '@/forms/further'
import { registerScreens } from '@/framework'
import { awaitReturn } from '@/framework/goingBack'
import { readScanner } from '@/framework/scanner'
import { icons } from '@/kit/icons/icons'
import furtherIcons from '@/kit/icons/more'
import { registry } from './registry'

/** All that follows the first page. It arrives as one file: no page waits for code of its own. */
Object.assign(icons, furtherIcons)
registerScreens(registry)
registerForms(createForm)
lxapp.posPrinter = posPrinter
readScanner()
awaitReturn()
