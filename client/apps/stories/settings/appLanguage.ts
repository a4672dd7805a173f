import { useEffect } from 'preact/hooks'
import { type Language, languagesFor, pickLanguage } from '../../../../shared/i18n/languages'
import { platform } from '../../../core/platform/app'
import { quietly, singleFlight } from '../../../core/platform/jobs'
import { AppPlugin } from '../../../core/platform/native/app'
import { AppLang } from '../../../core/platform/native/appLang'
import { currentLang, saveLanguage } from '../../../core/text/catalogue'
import { openAnew } from '../updates/busy'

/** Android writes Norwegian as one of its two standards. */
const SYSTEM_TAGS: Partial<Record<string, string>> = { no: 'nb' }

export async function pushAppLang(language: string): Promise<void> {
  if (platform() !== 'android') return
  await quietly(() => AppLang.set({ tag: SYSTEM_TAGS[language] ?? language }))
}

/** Keeps the app and the phone's settings to one language, while somebody is signed in. */
export function useAppLangSync(isSignedIn: boolean) {
  useEffect(() => (isSignedIn ? followAppLang() : undefined), [isSignedIn])
}

/** Follows the language that Android keeps for this app, now and on every return; answers how to stop. */
export function followAppLang(reload?: () => void): () => void {
  if (platform() !== 'android') return () => {}
  const match = singleFlight(() => quietly(() => matchSystem(reload)))
  const follow = () => void match()
  follow()
  const listening = quietly(() =>
    AppPlugin.addListener('appStateChange', ({ isActive }) => isActive && follow()),
  )
  return () => void listening.then((listener) => listener?.remove())
}

async function matchSystem(reload?: () => void) {
  const { tag } = await AppLang.get()
  const wanted = offeredLanguage(tag?.split(',')[0])
  // A language that the app doesn't speak would load the page again at every start.
  if (!wanted) return pushAppLang(currentLang)
  if (wanted === currentLang) return
  await keepLanguage(wanted)
  // A choice that finds no room would load the page again at every start.
  if (saveLanguage(wanted)) await openAnew(undefined, reload)
}

/** Tells the account which language this family reads; without a connection it is told later. */
export async function keepLanguage(lang: Language): Promise<void> {
  const { apiWrite } = await import('../../../core/sync/writes')
  await apiWrite('/me/lang', { method: 'PATCH', body: { lang }, key: 'lang' })
}

export function offeredLanguage(tag: string | undefined) {
  if (!tag) return undefined
  const found = pickLanguage(tag)
  const isMeant = found !== 'en' || /^en\b/i.test(tag)
  return isMeant && languagesFor('stories').includes(found) ? found : undefined
}
