import { preview } from 'vite'
import { launchBrowser } from './phone.mjs'

/**
 * Serves the built app with its stand-in service and opens a browser on it.
 * @returns {Promise<{ url: string, browser: import('playwright').Browser, close: () => Promise<void> }>}
 */
export async function visitBuiltApp(outDir = process.env.FENWYN_DIST ?? 'dist') {
  const server = await preview({
    build: { outDir },
    preview: { port: 0, host: '127.0.0.1' },
    logLevel: 'error',
  })
  const address = server.httpServer.address()
  if (!address || typeof address === 'string') throw new Error('The built app could not be served.')
  const browser = await launchBrowser()
  return {
    url: `http://127.0.0.1:${address.port}`,
    browser,
    async close() {
      await browser.close()
      await server.close()
    },
  }
}
