import { execFileSync, spawnSync } from 'node:child_process'
import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'

/** Chromium without a window around each page, which costs as much as a third of the page itself. */
const BARE_CHROMIUM = 'chromium-headless-shell'
const CHROMIUM = [BARE_CHROMIUM, 'chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome']
/** WebKit's driver, the screen that it needs, and what plays our sounds and records voices in it. */
const WEBKIT_PACKAGES = ['webkit2gtk-driver', 'xvfb', 'gstreamer1.0-libav', 'gstreamer1.0-plugins-bad']

/** Chromium on this machine: the one in `CHROMIUM`, else on PATH; nothing when Playwright's own is to be used. */
export const chromiumPath = () => process.env.CHROMIUM || onPath(CHROMIUM)

/** Whether pages can be opened in the engine of iPhones here, as `webkit.mjs` does. */
export const hasWebKit = () => Boolean(onPath(['WebKitWebDriver']) && onPath(['Xvfb']))

/** Makes sure that there are browsers to test in: by apt-get as root on Debian. Elsewhere there is only Chromium. */
export function installBrowsers() {
  if (process.getuid?.() !== 0 || !onPath(['apt-get'])) {
    if (!chromiumPath()) run('npx', 'playwright', 'install', 'chromium')
    return
  }
  const hasChromium = Boolean(process.env.CHROMIUM || onPath([BARE_CHROMIUM]))
  const isWebKitWhole = spawnSync('dpkg-query', ['--show', ...WEBKIT_PACKAGES]).status === 0
  if (hasChromium && isWebKitWhole) return
  try {
    run('apt-get', 'update', '-qq')
    if (!hasChromium) install(BARE_CHROMIUM)
    if (!isWebKitWhole) install(...WEBKIT_PACKAGES)
  } catch (error) {
    // Without a network, say: most tests need only Chromium.
    if (!chromiumPath()) throw error
  }
}

/** @param {string[]} packages */
const install = (...packages) =>
  run('apt-get', 'install', '-y', '-qq', '--no-install-recommends', ...packages)

/** @param {string} command @param {string[]} args */
const run = (command, ...args) => execFileSync(command, args, { stdio: 'inherit' })

/** @param {string[]} names */
function onPath(names) {
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    for (const name of names) {
      const path = join(folder, name)
      try {
        accessSync(path, constants.X_OK)
        return path
      } catch {
        // Not here.
      }
    }
  }
  return undefined
}
