import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { loadEnv } from 'vite'

/** Files that reach the browser as they are, but for the settings of the deployment. */
const PAGES = ['webview.html', 'robots.txt']

/** Fills the build's settings into them, as Vite does for the page itself. */
export function fillStaticPages() {
  /** @type {import('vite').ResolvedConfig} */
  let config
  return /** @type {import('vite').Plugin} */ ({
    name: 'fill-static-pages',
    apply: 'build',
    configResolved(resolved) {
      config = resolved
    },
    closeBundle() {
      const settings = loadEnv(config.mode, config.envDir || config.root)
      for (const page of PAGES) {
        const file = resolve(config.root, config.build.outDir, page)
        if (!existsSync(file)) continue
        const text = readFileSync(file, 'utf8')
        // A line whose setting is empty says nothing, and goes.
        const filled = text.replace(/^(\w+: )%(VITE_\w+)%\n/gm, (_, start, name) =>
          settings[name] ? `${start}${settings[name]}\n` : '',
        )
        writeFileSync(
          file,
          filled.replace(/%(VITE_\w+)%/g, (_, name) => settings[name] ?? ''),
        )
      }
    },
  })
}
