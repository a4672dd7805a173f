import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from 'playwright'
import { build } from 'vite'
import { chromiumPath } from '../scripts/browser.mjs'
import { listen } from '../service/mount'
import type { Service } from '../service/service'

/**
 * A page of a test's own, without the app's screens: it lies in this folder beside the journeys, and is served together
 * with each of these services.
 */
export async function openOwnPage(folder: string, ...services: Service[]) {
  const root = mkdtempSync(join(tmpdir(), 'fenwyn-'))
  const hosts = await Promise.all(services.map((service) => listen(service, { root })))
  const urls = hosts.map(({ url }) => url)
  await build({
    root: new URL(folder, import.meta.url).pathname,
    configFile: false,
    logLevel: 'error',
    define: { 'import.meta.env.VITE_API_HOSTS': JSON.stringify(urls.join()) },
    build: { outDir: root, emptyOutDir: true },
  })
  const browser = await chromium.launch({ executablePath: chromiumPath() })
  return {
    /** Where the built page lies, for a service of later. */
    root,
    url: urls[0] ?? '',
    browser,
    async close() {
      await browser.close()
      for (const host of hosts) await host.close()
      rmSync(root, { recursive: true })
    },
  }
}
