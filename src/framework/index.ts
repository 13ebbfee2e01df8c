export { askIn, COMMUNICATING, dropQuestion, PLEASE_WAIT } from './dialogs'
export { Form } from './form'
export { look, PAGE_CLOSED, SENT_BEFORE, type Command, type Outcome } from './lostCommands'
export { PageForm, ParentForm } from './pageForm'
export { registerScreens, screenOf } from './registry'
export { isOnTop, leavePages, mainView, startHistory } from './pageStack'
export type { ComponentDescription, PageDescription } from './pageTable'
export { SavedThing, type Thing } from './savedThing'
export {
  formKey,
  screenKey,
  type FormEventParam,
  type PageDataEntry,
  type Screen,
  type ScreenHooks,
} from './screen'
export { stopStrayTaps } from './taps'
export { askingNow, noteAdded, Outdated, type Dated } from './turns'
export { useAppEvent } from './useAppEvent'
export { componentProps, useComponent } from './useComponent'
export { loadFurther, registerFurther } from './waitForFurther'
