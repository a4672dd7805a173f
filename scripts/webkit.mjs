import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { createServer } from 'node:net'

/** Larger than any page that a test asks for. */
const SIZE = { width: 1000, height: 1000 }

/** WebKitGTK by WebDriver, on a screen that Xvfb pretends. */
export async function startWebKit() {
  const screen = spawn(
    'Xvfb',
    ['-displayfd', '3', '-screen', '0', `${SIZE.width}x${SIZE.height}x24`, '-nolisten', 'tcp'],
    { stdio: ['ignore', 'ignore', 'ignore', 'pipe'] },
  )
  const [display] = await once(/** @type {import('node:stream').Readable} */ (screen.stdio[3]), 'data')
  const port = await freePort()
  const driver = spawn('WebKitWebDriver', ['--host=127.0.0.1', `--port=${port}`], {
    stdio: 'ignore',
    env: {
      ...process.env,
      DISPLAY: `:${String(display).trim()}`,
      GDK_BACKEND: 'x11',
      // Without a graphics card its painting threads crash now and then.
      WEBKIT_SKIA_ENABLE_CPU_RENDERING: '1',
    },
  })
  const stop = () => {
    driver.kill()
    screen.kill()
  }
  process.once('exit', stop)
  /** @param {string} method @param {string} path @param {object} [body] */
  const ask = async (method, path, body) => {
    const response = await fetch(`http://127.0.0.1:${port}${path}`, { method, body: JSON.stringify(body) })
    const { value } = await response.json()
    if (!response.ok) throw new Error(`${path}: ${value.message}`)
    return value
  }
  while (!(await ask('GET', '/status').catch(() => undefined)))
    await new Promise((done) => setTimeout(done, 50))
  const { sessionId } = await ask('POST', '/session', { capabilities: {} })
  /** @param {string} path @param {object} body */
  const send = (path, body) => ask('POST', `/session/${sessionId}${path}`, body)
  await send('/window/rect', SIZE)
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
