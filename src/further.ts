/*
 * Everything that the first page does not need. All other pages are loaded together with this file, so that no page has
 * to load its own code when it opens.
 */

import { posPrinter } from '@/bridges/posPrinter'
import { lxapp } from '@/core/lxapp'
import { registerFormCreator } from '@/forms'
import { createForm } from '@/forms/createForm'
import { registerComponents } from '@/framework'
import { listenForAmounts } from '@/framework/keyboard'
import { watchPageRestore } from '@/framework/pageRestore'
import { listenForScanner } from '@/framework/scanner'
import { icons } from '@/kit/icons/icons'
import furtherIcons from '@/kit/icons/otherIcons'
import { registry } from './registry'

Object.assign(icons, furtherIcons)
registerComponents(registry)
registerFormCreator(createForm)
lxapp.posPrinter = posPrinter
listenForAmounts()
listenForScanner()
watchPageRestore()
