import './look/tokens.css'
import './look/fonts.css'
import './look/base.css'
import { type ComponentType, h, render } from 'preact'
import { dirOf } from '../../../shared/i18n/languages'
import { isNative, loadClientInfo } from '../../core/platform/app'
import { quietly } from '../../core/platform/jobs'
import { installFaultCapture } from '../../core/reports/faults'
import { startHostWatch } from '../../core/request/hosts'
import { setMode } from '../../core/session/modes'
import { currentLang, loadCurrentCatalogue, translate } from '../../core/text/catalogue'
import { startThemeEngine } from '../../core/theme/theme'
import { isModuleFailure } from '../../kit/moduleFailure'
import { keepFieldInView, trackVisualViewport } from '../../kit/viewport'
import { CrashBoundary } from './shell/CrashBoundary'
import { linkedPage } from './shell/links'
import { startTextScale } from './shell/textScale'
import { guardModule, reloadForModule } from './shell/updates/modules'

const PAPER = { light: '#f6efe2', dark: '#14132b' }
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
  if (!link) void quietly(loadShell)

  try {
    await loadCurrentCatalogue()
  } catch (error) {
    // One lost answer is no reason to speak another language all evening.
    if (isModuleFailure(error) && (await reloadForModule(error))) return
  }
  describePage()
  startThemeEngine(PAPER)
  startTextScale()
  if (location.search)
    void quietly(async () => (await import('../../core/reports/campaign')).captureCampaign())

  if (link?.kind === 'voice') return show(await guardModule(() => import('./voices/VoiceAsk')), link)
  if (link) return show(await guardModule(() => import('./shell/Standalone')), link)

  await phone?.restoreSession()
  // Before the mode is stored: it would make a new install look like an old one.
  void phone?.firstOpenAdsAttribution()
  setMode('cloud')
  await phone?.restoreState()
  void phone?.bindBackButton()
  startHostWatch()
  if (await phone?.startOta()) return

  const Shell = await guardModule(loadShell)
  // While the page is empty, as its new styles would make a full one be drawn again.
  trackVisualViewport()
  show(Shell, {})
  keepFieldInView(root)
}

function describePage() {
  const page = document.documentElement
  page.lang = currentLang
  page.dir = dirOf(currentLang)
  page.setAttribute('data-tablet700', '')
  if (currentLang === 'ko') page.style.cssText += 'word-break: keep-all; overflow-wrap: break-word'
  document.title = translate('sat.stories')
}

function show<Props extends object>(screen: ComponentType<Props>, props: Props) {
  render(h(CrashBoundary, null, h(screen, props)), root)
}
