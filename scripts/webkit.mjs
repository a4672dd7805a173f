import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** Larger than any page that a test asks for. */
const SIZE = { width: 1000, height: 1000 }

/** Its buttons would make the window wider than a phone. */
const BARE = '* { min-width: 0; min-height: 0; padding: 0; margin: 0; border-width: 0; font-size: 1px }'

/** WebKitGTK by WebDriver, on a screen that Xvfb pretends, with so many pixels for each one of a page. */
export async function startWebKit(size = SIZE, scale = 1) {
  const screen = spawn(
    'Xvfb',
    [
      '-displayfd',
      '3',
      '-screen',
      '0',
      `${scale * size.width}x${scale * size.height}x24`,
      '-nolisten',
      'tcp',
    ],
    { stdio: ['ignore', 'ignore', 'ignore', 'pipe'] },
  )
  const [display] = await once(/** @type {import('node:stream').Readable} */ (screen.stdio[3]), 'data')
  const port = await freePort()
  const settings = mkdtempSync(join(tmpdir(), 'fenwyn-'))
  mkdirSync(join(settings, 'gtk-3.0'))
  writeFileSync(join(settings, 'gtk-3.0', 'gtk.css'), BARE)
  const driver = spawn('WebKitWebDriver', ['--host=127.0.0.1', `--port=${port}`], {
    stdio: 'ignore',
    env: {
      ...process.env,
      DISPLAY: `:${String(display).trim()}`,
      GDK_BACKEND: 'x11',
      LANG: 'en_US.UTF-8',
      GDK_SCALE: String(scale),
      XDG_CONFIG_HOME: settings,
      // Without a graphics card its painting threads crash now and then.
      WEBKIT_SKIA_ENABLE_CPU_RENDERING: '1',
    },
  })
  const stop = () => {
    process.off('exit', stop)
    driver.kill()
    screen.kill()
    rmSync(settings, { recursive: true, force: true })
  }
  process.once('exit', stop)
  /** @param {string} method @param {string} path @param {object} [body] */
  const ask = async (method, path, body) => {
    const response = await fetch(`http://127.0.0.1:${port}${path}`, { method, body: JSON.stringify(body) })
    const { value } = await response.json()
    if (!response.ok) throw new Error(`${path}: ${value.message || value.error}`)
    return value
  }
  while (!(await ask('GET', '/status').catch(() => undefined)))
    await new Promise((done) => setTimeout(done, 50))
  // Stories may be heard without a finger on the screen, as in the tests' Chromium.
  const browser = { args: ['--automation', '--autoplay-policy=allow'] }
  const alwaysMatch = { 'webkitgtk:browserOptions': browser }
  const { sessionId } = await ask('POST', '/session', { capabilities: { alwaysMatch } })
  /** @param {string} path @param {object} body */
  const send = (path, body) => ask('POST', `/session/${sessionId}${path}`, body)
  await send('/window/rect', size)
  return {
    send,
    /** What is painted, as PNG in base64. @returns {Promise<string>} */
    shot: () => ask('GET', `/session/${sessionId}/screenshot`),
    async close() {
      await ask('DELETE', `/session/${sessionId}`).catch(() => {})
      stop()
    },
  }
}

async function freePort() {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = /** @type {import('node:net').AddressInfo} */ (server.address())
  server.close()
  await once(server, 'close')
  return port
}
