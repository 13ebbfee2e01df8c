import { markRaw } from 'vue'
import { LoginBaseForm } from '../login/loginBaseForm'
import OperatorPage from './OperatorPage.vue'

/** A page about the user's own account. It opens only if the web app is started with `page=operator` in the URL. */
export class AppForm extends LoginBaseForm {
  content = markRaw(OperatorPage)
}
