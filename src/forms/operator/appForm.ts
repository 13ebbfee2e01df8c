import { LoginBaseForm } from '../login/loginBaseForm'

/** A page about the operator's own account, opened by a start address only. */
export class AppForm extends LoginBaseForm {
  loadContent = async () => (await import('./OperatorPage.vue')).default
}
