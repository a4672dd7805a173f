import { Capacitor } from '@capacitor/core'
import { FAMILY_STORE_LINKS, type StoreLinks } from '../../../shared/site/site'
import { quietly } from './jobs'
import { AppPlugin } from './native/app'
import { DevicePlugin } from './native/device'
import { reviewPlugin } from './native/review'
import { safeGet, safeSet } from './storage'

/** Which app of the family this is. */
export const APP_FLAVOUR = 'stories'

type Platform = 'ios' | 'android' | 'web'

export function platform(): Platform {
  const name = Capacitor.getPlatform()
  return name === 'ios' || name === 'android' ? name : 'web'
}

/** Whether the page runs in the native app. */
export const isNative = () => platform() !== 'web'

/** The build, as reports name it. */
export const appVersion = () => pageMeta('app-version') ?? 'dev'

/** The release that people see. */
export const appRelease = () => pageMeta('app-release') ?? '1.0.0'

function pageMeta(name: string): string | undefined {
  const content = globalThis.document?.querySelector(`meta[name="${name}"]`)?.getAttribute('content')
  // A page that went out without its build values still holds their names between percent signs.
  return content && !/^%.*%$/.test(content) ? content : undefined
}

/** A random id, also where a plain address keeps the browser's own maker of ids away. */
export function newUuid(): string {
  if (typeof crypto.randomUUID === 'function') return crypto.randomUUID()
  const bytes = crypto.getRandomValues(new Uint8Array(16))
  bytes[6] = ((bytes[6] ?? 0) & 0x0f) | 0x40
  bytes[8] = ((bytes[8] ?? 0) & 0x3f) | 0x80
  const digits = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
  return digits.replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, '$1-$2-$3-$4-$5')
}

/** Older ids only look like one. */
export const isUuid = (text: unknown): text is string =>
  typeof text === 'string' && /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i.test(text)

const lastingIds = new Map<string, string>()

/** A random id that stays under its key. A storage that keeps nothing gives one for the run. */
export function lastingId(key: string): string {
  const known = lastingIds.get(key)
  if (known) return known
  const stored = safeGet(key)
  const id = stored && /^[0-9a-f-]{36}$/i.test(stored) ? stored : newUuid()
  if (id !== stored) safeSet(key, id)
  lastingIds.set(key, id)
  return id
}

export const installId = () => lastingId('nuvika.install')

/** What the shell tells about itself and the device; empty until `loadClientInfo`, and always in a browser. */
const shell = { store: '', device: '', system: '' }

/** The client as every request and report names it: platform, build and store. */
export const clientId = () => [platform(), appVersion(), shell.store].filter(Boolean).join('/')

/** The device as every request names it. */
export const deviceLine = () => shell.device

/** The system, short, as reports name it. */
export const systemLine = () => shell.system

export const isTestFlight = () => shell.store === 'testFlight'

/** The store that has this app's page; none in a browser. */
export const appStore = () => (platform() === 'ios' ? 'appStore' : shell.store || undefined)

/** Asks the shell once about store, device and build. A browser has nothing to tell. */
export async function loadClientInfo(): Promise<void> {
  if (!isNative()) return
  const [store, device, app] = await Promise.all([
    quietly(installChannel),
    quietly(() => DevicePlugin.getInfo()),
    quietly(() => AppPlugin.getInfo()),
  ])
  shell.store = store ?? ''
  if (!device) return
  shell.device = describeDevice(device, app?.build)
  shell.system = describeSystem(device)
}

type DeviceFacts = { model: string; manufacturer: string; osVersion: string; webViewVersion: string }
const DEVICE_LINE_MAX = 160

/** "Samsung SM-A515F; Android 13; WebView 126.0.1; build 5547" */
function describeDevice(device: DeviceFacts, build = ''): string {
  const { model, manufacturer, osVersion, webViewVersion } = device
  const isAndroid = platform() === 'android'
  const namesMaker = model.toLowerCase().startsWith(manufacturer.toLowerCase())
  const parts = [
    isAndroid && !namesMaker ? `${manufacturer} ${model}` : model,
    `${isAndroid ? 'Android' : 'iOS'} ${osVersion}`,
    isAndroid ? `WebView ${webViewVersion}` : '',
    build && `build ${build}`,
  ]
  return parts
    .map((part) => part.replace(/[^\w .,()+-]/g, '').trim())
    .filter(Boolean)
    .join('; ')
    .slice(0, DEVICE_LINE_MAX)
}

/** "iOS 17.4", or "Android 13 · WebView 126" */
function describeSystem({ osVersion, webViewVersion }: DeviceFacts): string {
  const start = (version: string, parts: number) =>
    version
      .split('.')
      .slice(0, parts)
      .join('.')
      .replace(/[^\w.]/g, '')
  if (platform() === 'ios') return `iOS ${start(osVersion, 2)}`
  return `Android ${start(osVersion, 1)} · WebView ${start(webViewVersion, 1)}`
}

/** The store the app came from, or `testFlight`; a failing shell fails here too. */
export async function installChannel(): Promise<string | undefined> {
  if (!isNative()) return undefined
  const source = await reviewPlugin.source()
  return source.testFlight ? 'testFlight' : source.store || undefined
}

/** The store the app came from; nothing in a browser. A failing shell fails here too. */
export async function readInstallStore(): Promise<string | undefined> {
  if (!isNative()) return undefined
  return (await reviewPlugin.source()).store || undefined
}

export const installStore = () => quietly(readInstallStore)

/** Where the native app came from, as the service's update and flag rules name it. */
export async function installStoreLabel(): Promise<string> {
  if (platform() === 'android') return (await installStore()) || 'apk'
  return (await quietly(installChannel)) === 'testFlight' ? 'testFlight' : 'appStore'
}

/** Whether a program drives the browser: it is no family, and nothing is counted. */
export const isAutomated = () =>
  navigator.webdriver === true ||
  /HeadlessChrome|Playwright|Puppeteer|PhantomJS|Selenium/i.test(navigator.userAgent)

/** A store's page; the App Store opens it with the form for a review. */
export function storeLink(store: string | null | undefined, links: StoreLinks): string | undefined {
  const link = store ? links[store] : undefined
  return link && store === 'appStore' ? `${link}?action=write-review` : link || undefined
}

export const familyStoreLink = (store: string | null | undefined) => storeLink(store, FAMILY_STORE_LINKS)
