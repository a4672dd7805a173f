import type { Language } from '../../../shared/i18n/languages'
import { saveLanguage, translate } from './lookup'

/** Keeps the choice and opens the page anew, on the settings sheet that it was made on. Throws when there is no room for it. */
export function switchLanguage(code: Language, history = window.history, reload = () => location.reload()) {
  if (!saveLanguage(code)) throw new Error(translate('err.saveFailed'))
  const finish = () => {
    const url = new URL(location.href)
    url.searchParams.set('settings', '1')
    history.replaceState(null, '', url)
    reload()
  }
  const openEntries = Number(history.state?.depth ?? 0)
  if (!(openEntries >= 1)) return finish()
  addEventListener('popstate', finish, { once: true })
  history.go(-openEntries)
}
