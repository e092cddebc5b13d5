/*
 * Holds the state of a sign-in form and runs one attempt at a time through it: `checkCredentials`
 * decides, a session goes on to `afterSignIn`, and a refusal fills the form's texts.
 */
import { computed, reactive } from 'vue'
import { useRouter } from 'vue-router'
import { t } from '@/shell/language/translate'
import { afterSignIn, checkCredentials } from './signIn'

export function useSignInForm() {
  const router = useRouter()
  const form = reactive({ login: '', password: '', busy: false, message: '', detail: '' })
  // Spaces alone pass as a password but not as a login, which is trimmed.
  const canSubmit = computed(() => !form.busy && Boolean(form.login.trim() && form.password))

  async function signIn() {
    form.message = ''
    form.detail = ''
    const login = form.login.trim()
    if (!login || !form.password) {
      form.message = t('Please enter your username and password.')
      return
    }
    form.busy = true
    try {
      const outcome = await checkCredentials(login, form.password)
      if ('session' in outcome) {
        await afterSignIn(outcome.session, router)
        return
      }
      const { message, detail, byServer } = outcome.refusal
      Object.assign(form, { message, detail })
      // When the server has not judged the password, it stays for another try.
      if (byServer) form.password = ''
    } finally {
      form.busy = false
    }
  }

  return { form, canSubmit, signIn }
}
