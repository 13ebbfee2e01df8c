import { markRaw } from 'vue'
import { LoginBaseForm } from '../login/loginBaseForm'
import OperatorPage from './OperatorPage.vue'

/**
 * A page about the user's own account. No other page links to it: it opens only if the web app is started with
 * `page=operator`.
 */
export class AppForm extends LoginBaseForm {
  content = markRaw(OperatorPage)
}
