import { markRaw } from 'vue'
import { LoginBaseForm } from '../login/loginBaseForm'
import OperatorPage from './OperatorPage.vue'

/** A page about the operator's own account. Only a start address opens it. */
export class AppForm extends LoginBaseForm {
  content = markRaw(OperatorPage)
}
