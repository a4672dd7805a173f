/*
 * Starts the stories page: it reads from the address which screen is wanted, fetches that screen
 * and the texts side by side, and renders into the root element. A linked page is shown directly
 * and gets the link as its props. Without a link, `startApp` runs first, and its result decides
 * whether the shell appears. Either way the screen's module goes through `guardModule` and is
 * rendered inside `CrashBoundary`.
 */
import './look/tokens.css'
import './look/fonts.css'
import './look/base.css'
import { type ComponentType, h, render } from 'preact'
import { dirOf } from '../../../shared/i18n/languages'
import { isNative, loadClientInfo } from '../../core/platform/app'
import { quietly } from '../../core/platform/jobs'
import { installFaultCapture } from '../../core/reports/faults'
import { currentLang, loadCurrentCatalogue, readOnlyTextsOf, translate } from '../../core/text/catalogue'
import { startThemeEngine } from '../../core/theme/theme'
import { isModuleFailure } from '../../kit/moduleFailure'
import { CrashBoundary } from './shell/CrashBoundary'
import { type LinkedPage, linkedPage } from './shell/links'
import { startTextScale } from './shell/textScale'
import { guardModule, reloadForModule } from './updates/modules'

const PAPER = { light: '#f6efe2', dark: '#14132b' }
/** The address tells which advertisement led here. */
const CAMPAIGN = /[?&](utm_\w+|gclid|yclid|fbclid|ref)=/
/** What links open in place of the app. */
const PAGES: Record<LinkedPage['kind'], () => Promise<{ default: ComponentType<LinkedPage> }>> = {
  voice: () => import('./voices/VoiceAsk'),
  story: () => import('./linked/PublicShare'),
  share: () => import('./linked/Share'),
  preview: () => import('./linked/Preview'),
}
const root = document.getElementById('root') ?? document.body

void start()

/** The order matters: each step may count on the ones before it. */
async function start() {
  installFaultCapture()
  const phone = isNative() ? await import('./shell/phone') : undefined
  void phone?.reportLostWebView()
  void quietly(loadClientInfo)

  const link = linkedPage(location.search)
  // The screen is on its way while the texts are.
  const loadShell = () => import('./shell/Shell')
  const loadPage = link && PAGES[link.kind]
  // Only a head start: the result isn't used here. The guarded call further down asks for the same
  // module again and gets the one already loaded or loading.
  void quietly<unknown>(loadPage ?? loadShell)
  if (link?.kind === 'voice' || link?.kind === 'story') readOnlyTextsOf(link.kind)

  try {
    await loadCurrentCatalogue()
  } catch (error) {
    // One lost answer is no reason to speak another language all evening.
    if (isModuleFailure(error) && (await reloadForModule(error))) return
  }
  // Has to follow the catalogue, because the title is a translated text.
  describePage()
  startThemeEngine(PAPER)
  startTextScale()
  if (CAMPAIGN.test(location.search))
    void quietly(async () => (await import('../../core/reports/campaign')).captureCampaign())

  if (loadPage) return show(await guardModule(loadPage), link)
  const openApp = async () => {
    const { startApp } = await import('./shell/startApp')
    // Runs inside the guarded function, so a module missing from `startApp` is handled like a
    // missing shell. A falsy result renders an empty screen.
    return (await startApp(root, phone)) ? loadShell() : { default: () => null }
  }
  show(await guardModule(openApp), {})
}

function describePage() {
  const page = document.documentElement
  page.lang = currentLang
  page.dir = dirOf(currentLang)
  page.setAttribute('data-tablet700', '')
  // Korean lines then break at spaces and not inside words, while a word too long for its line may
  // still break.
  if (currentLang === 'ko') page.style.cssText += 'word-break: keep-all; overflow-wrap: break-word'
  document.title = translate('sat.stories')
}

function show<Props extends object>(screen: ComponentType<Props>, props: Props) {
  render(h(CrashBoundary, null, h(screen, props)), root)
}
