/*
 * Follows one watched camera through connecting, resting, retrying and giving up, without a real
 * server. Pages speak to the fake home's socket; the Android case goes through a fake of the
 * shell's plugin. The stream module is loaded once and keeps its state between tests, so every
 * test ends with a reset. Time is faked, and the pauses between tries can be counted to the
 * second.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { putShell, TestStorage } from '../../../../tests/phone/nodeShell'
import { createHome } from './fakeHome'

const shell = putShell('ios')
const page = Object.assign(new EventTarget(), { hidden: false })
vi.stubGlobal('document', page)
vi.stubGlobal('localStorage', new TestStorage())

/** The shell's own line to a server at home. */
const native = vi.hoisted(() => ({
  access: 'right&secret',
  calls: [] as string[],
  // Does nothing until a line is opened; then the listener for messages takes its place.
  say: (_: { id: string; text: string }) => {},
}))
vi.mock('../../../core/platform/native/homeAssistant', () => ({
  HomeAssistant: {
    token: async () => ({ access: native.access }),
    async addListener(event: string, heard: typeof native.say) {
      if (event === 'wsMessage') native.say = heard
      return { remove: async () => {} }
    },
    async wsOpen({ url, id }: { url: string; id: string }) {
      native.calls.push(`open ${url}`)
      // The line greets with auth_ok at once, so the client never has to send the token here.
      native.say({ id, text: '{"type":"auth_ok"}' })
    },
    async wsSend({ id, text }: { id: string; text: string }) {
      const { id: command } = JSON.parse(text)
      native.say({ id, text: JSON.stringify({ type: 'result', id: command, success: true, result: {} }) })
    },
    async wsClose() {
      native.calls.push('close')
    },
  },
}))

const { endFamilyWork } = await import('../familyWork')
const { hassSocketUrl } = await import('./sockets')
const { openHassSocket } = await import('./hassSocket')
const { cameraState, onCameraState, resetHaStream, watchHassCamera } = await import('./stream')

/**
 * The closing slash, the space and the ampersand are there on purpose: the picture's address must
 * have one slash, %20 and %26. Its token is the camera's own, not the one that opens the server.
 */
const CAMERA = { url: 'https://home.test/', id: 'camera.cot bed' }
const STATES = [{ entity_id: 'camera.cot bed', attributes: { access_token: 'a&b' } }]
const MJPEG = 'https://home.test/api/camera_proxy_stream/camera.cot%20bed?token=a%26b'

function putHome(token: string | undefined, states: unknown = STATES) {
  // Any other command gets an empty answer, which names no live stream, so the camera falls back
  // to pictures.
  const home = createHome({ token, answer: ({ type }) => (type === 'get_states' ? states : {}) })
  vi.stubGlobal('WebSocket', home.Socket)
  return home
}

function look(isHidden: boolean) {
  page.hidden = isHidden
  page.dispatchEvent(new Event('visibilitychange'))
}

/**
 * Moves no time on, but lets waiting promises and timers that are due run.
 */
const settle = () => vi.advanceTimersByTimeAsync(0)

beforeEach(() => {
  vi.useFakeTimers()
  native.access = 'right&secret'
  native.calls = []
})
afterEach(() => {
  // Before the real clock returns, so that a retry set on the fake one is cleared there.
  resetHaStream()
  page.hidden = false
  shell.renew('ios')
  vi.useRealTimers()
})

test.each([
  ['https://home.test:8123/', 'wss://home.test:8123/api/websocket'],
  ['HTTP://home.test', 'ws://home.test/api/websocket'],
  ['HTTPS://http.test//', 'wss://http.test/api/websocket'],
])('the server at %s is spoken to at %s', (url, address) => {
  expect(hassSocketUrl(url)).toBe(address)
})

test('a camera shows, rests while nobody looks, and comes back', async () => {
  const home = putHome('right&secret')
  await watchHassCamera(CAMERA)
  const shown = { state: 'on', stream: null, mjpeg: MJPEG }
  // The line is closed as soon as the address of the pictures is known.
  expect([cameraState(), home.isOpen()]).toEqual([shown, false])
  look(true)
  expect(cameraState().mjpeg).toBeNull()
  look(false)
  await settle()
  // Coming back asks the server anew, hence the second call.
  expect([cameraState(), home.calls()]).toEqual([shown, 2])
  endFamilyWork()
  expect(cameraState()).toEqual({ state: 'wait', stream: null, mjpeg: null })
})

test('a wrong token stops without another try, and is told to nobody', async () => {
  const said = [vi.spyOn(console, 'error'), vi.spyOn(console, 'warn'), vi.spyOn(console, 'log')]
  const home = putHome('another')
  await watchHassCamera(CAMERA)
  expect(cameraState().state).toBe('auth')
  look(true)
  look(false)
  await vi.advanceTimersByTimeAsync(60_000)
  // A refused token is lasting: neither hiding and showing the page nor a minute's wait opens a
  // second line.
  expect([cameraState().state, home.calls()]).toEqual(['auth', 1])
  expect(said.flatMap(({ mock }) => mock.calls)).toEqual([])
  expect(JSON.stringify(localStorage)).not.toContain('secret')

  // Repeats the address in its error, as a browser does. It is a function because an arrow can't
  // be called with new; the rejection must carry nothing but ws.
  vi.stubGlobal('WebSocket', function refuse(url: string) {
    throw new SyntaxError(`The URL '${url}' is invalid.`)
  })
  await expect(openHassSocket('home?secret', '', () => {})).rejects.toThrow(/^ws$/)
})

test('a silent server is given up after 10 s, and tried again after 2, 5, 10 and 10 s', async () => {
  const home = putHome(undefined)
  // Not awaited: it settles when the limit of 10 s has passed on the fake clock.
  void watchHassCamera(CAMERA)
  await settle()
  const tries: number[] = []
  for (let second = 0; second <= 70; second++) {
    if (home.calls() > tries.length) tries.push(second)
    if (second === 11) expect([cameraState().state, home.isOpen()]).toEqual(['ha', false])
    await vi.advanceTimersByTimeAsync(1_000)
  }
  // Each try lasts 10 s before its pause: 0 + 10 + 2 = 12, 12 + 10 + 5 = 27, 27 + 10 + 10 = 47,
  // and 47 + 10 + 10 = 67.
  expect(tries).toEqual([0, 12, 27, 47, 67])
})

test('a camera without a picture is tried again; one that is left meanwhile shows nothing any more', async () => {
  putHome('right&secret', [{ entity_id: CAMERA.id, attributes: {} }])
  await watchHassCamera(CAMERA)
  expect(cameraState().state).toBe('ha')

  // Takes the first home's place before the retry, which is due after 2 s.
  const home = putHome('right&secret')
  await vi.advanceTimersByTimeAsync(2_000)
  expect(cameraState().mjpeg).toBe(MJPEG)

  const watching = watchHassCamera(CAMERA)
  resetHaStream()
  // Listens from after the reset, whose own change would otherwise count.
  const told = vi.fn()
  const stop = onCameraState(told)
  await watching
  await settle()
  stop()
  expect([told.mock.calls, home.isOpen()]).toEqual([[], false])
})

test('an Android phone reaches a server at home through its shell, and says when that can’t show the camera', async () => {
  shell.renew('android')
  await watchHassCamera({ ...CAMERA, url: 'http://home.test' })
  expect(cameraState().state).toBe('codec')
  await vi.advanceTimersByTimeAsync(60_000)
  // One opening and one close in a minute: codec is lasting too, so no retry follows.
  expect(native.calls).toEqual(['open http://home.test', 'close'])
})
