export { askIn, COMMUNICATING, dropQuestion, PLEASE_WAIT } from './dialogs'
export { Form } from './form'
export {
  lookUpOutcome,
  PAGE_CLOSED,
  EARLIER_VERSION_SAVED,
  type Command,
  type Outcome,
} from './lostResponses/lostCommands'
export { PageForm, ParentForm } from './pageForm'
export { registerComponents, componentByTag } from './registry'
export { isOnTop, leavePages, mainView, closePagesOnBackKey } from './pageStack'
export type { ComponentDescription, PageDescription } from './pageTable'
export { SavedThing, type RecordToSave } from './lostResponses/savedThing'
export {
  formKey,
  screenKey,
  type FormEventParam,
  type PageDataEntry,
  type Screen,
  type ScreenHooks,
} from './screen'
export { ignoreTapsUntilDrawn, stopStrayTaps } from './taps'
export {
  rememberChangeCount,
  markAsChanged,
  Outdated,
  type WithChangeCount,
} from './lostResponses/targets'
export { useAppEvent } from './useAppEvent'
export { componentProps, useComponent } from './useComponent'
export { loadAllPageModules, setPageModuleLoader } from './pageModules'
