/**
 * Settings of the build, from its environment. Without any, the page's own server answers for everything. Each is
 * named in full, so that a page carries no other.
 */

declare global {
  interface ImportMetaEnv {
    readonly [setting: `VITE_${string}`]: string | undefined
  }
}

const listOf = (text = '') =>
  text
    .split(',')
    .map((entry) => entry.trim().replace(/\/$/, ''))
    .filter(Boolean)

/** Origins of the service, the main one first. Empty: the page's own origin. */
export const API_HOST_LIST: readonly string[] = listOf(import.meta.env?.VITE_API_HOSTS)

/** Origin of the family app's web site; empty when the build names none. */
export const FAMILY_SITE_ORIGIN = import.meta.env?.VITE_FAMILY_SITE_ORIGIN ?? ''

/** Host names of the stories web site. */
export const SITE_HOSTS: readonly string[] = listOf(import.meta.env?.VITE_SITE_HOST)

/** What the stories web site is called, on cards and in texts. */
export const siteName = () => SITE_HOSTS[0] ?? location.host

/** The mailbox of those who help families; empty when the build names none. */
export const SUPPORT_ADDRESS = import.meta.env?.VITE_SUPPORT_ADDRESS ?? ''

/** Store pages by the name of the store; a store without a page is left out. */
export type StoreLinks = Partial<Record<string, string>>

export const APP_STORE_LINKS: StoreLinks = {
  appStore:
    import.meta.env?.VITE_APP_STORE_ID &&
    `https://apps.apple.com/app/id${import.meta.env?.VITE_APP_STORE_ID}`,
  play: import.meta.env?.VITE_PLAY_LINK,
}

export const FAMILY_STORE_LINKS: StoreLinks = {
  appStore: import.meta.env?.VITE_FAMILY_APP_STORE_LINK,
  play: import.meta.env?.VITE_FAMILY_PLAY_LINK,
  rustore: import.meta.env?.VITE_FAMILY_RUSTORE_LINK,
  appGallery: import.meta.env?.VITE_FAMILY_APP_GALLERY_LINK,
}

/** Where links to the family web site begin. */
export const siteOrigin = () =>
  API_HOST_LIST.length > 0 && FAMILY_SITE_ORIGIN ? FAMILY_SITE_ORIGIN : location.origin

const SITE_LANGUAGES = ['ru', 'en', 'fr', 'de', 'es', 'pt']

/** The language in which the web site speaks to someone who uses the app in `language`. */
export const siteLang = (language: string) => (SITE_LANGUAGES.includes(language) ? language : 'en')

/** Where the stories open in any browser. */
export const webOrigin = SITE_HOSTS[0] ? `https://${SITE_HOSTS[0]}` : (API_HOST_LIST[0] ?? '')

/** Where an app that came from no store is downloaded anew. */
export const DOWNLOAD_PAGE = import.meta.env?.VITE_DOWNLOAD_PAGE || `${webOrigin}/app`

/** Origin of the console in which stories are prepared, such as `https://console.example`; empty when there is none. */
export const CONSOLE_ORIGIN = import.meta.env?.VITE_CONSOLE_ORIGIN?.replace(/\/$/, '') ?? ''

/** Tells the version that the App Store holds. */
export const STORE_LOOKUP = import.meta.env?.VITE_STORE_LOOKUP || 'https://itunes.apple.com/lookup'

/** What Apple and Google know this app by; a provider without its id isn't offered. */
export const SIGN_IN_IDS = {
  apple: import.meta.env?.VITE_APPLE_SERVICES_ID,
  google: import.meta.env?.VITE_GOOGLE_CLIENT_ID,
  googleOnIphone: import.meta.env?.VITE_GOOGLE_IOS_CLIENT_ID,
}
