/*
 * Runs the sound player hook without a browser, against a service in the same process, to see what
 * becomes of a sound whose file arrives late. The `fetch` stub holds back requests for files until
 * `arrival` resolves, and the test decides when that is. In between it chooses another sound,
 * stops the sound, or does nothing, and then looks at what is playing. The app's modules are
 * imported inside the test, so they load only after these globals are in place.
 */
import { render } from 'preact'
import { expect, it, vi } from 'vitest'
import { createService } from '../../../../service/service'
import { putShell, TestStorage } from '../../../../tests/phone/nodeShell'

const shell = putShell('ios')
const service = createService()
/** Files of sounds are on their way until then. */
let arrival = Promise.resolve()

vi.stubEnv('VITE_API_HOSTS', 'http://service.test')
vi.stubGlobal('localStorage', new TestStorage())
vi.stubGlobal('location', { search: '' })
vi.stubGlobal('navigator', { userAgent: '' })
vi.stubGlobal('document', { hidden: false, addEventListener() {}, querySelector: () => null })
vi.stubGlobal('requestAnimationFrame', (draw: () => void) => setTimeout(draw))
vi.stubGlobal('cancelAnimationFrame', clearTimeout)
vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
  // `arrival` is read when the request comes, so a test must replace it before it chooses a sound.
  // Other requests are answered at once.
  if (new URL(url).pathname.endsWith('/file')) await arrival
  return service.respond(new Request(url, init))
})
vi.stubGlobal(
  'FileReader',
  class {
    onload = () => {}
    result = ''
    readAsDataURL() {
      this.result = 'data:;base64,AAAA'
      this.onload()
    }
  },
)

it('a sound whose file comes late takes the place of none that was chosen since, and breaks no silence', async () => {
  const { loadCatalogue } = await import('../../../core/text/catalogue')
  await loadCatalogue('en')
  const { refreshSoundLibrary } = await import('./library')
  const { getNowPlaying, stopSound } = await import('./playback')
  const { isSoundAvailable } = await import('./registry')
  const { useSoundPlayer } = await import('./useSoundPlayer')
  shell.parts.Noise = { prefs() {}, play() {}, stop() {} }
  await refreshSoundLibrary()
  // Only the first call of `resolve` counts, so `player` stays the object of the first render, and
  // `choose` goes on comparing with the `playing` of that moment.
  const player = await new Promise<ReturnType<typeof useSoundPlayer>>((resolve) => {
    function Screen() {
      resolve(useSoundPlayer())
      return null
    }
    // A screen that draws nothing needs no page.
    const place = { nodeType: 1, childNodes: [], firstChild: null, namespaceURI: null }
    render(<Screen />, place as unknown as Element)
  })

  // `meanwhile` is awaited before the file may arrive, so it must not need a file itself: it would
  // wait forever.
  async function playingAfter(id: string, meanwhile: () => unknown) {
    let arrive = () => {}
    arrival = new Promise((resolve) => {
      arrive = resolve
    })
    const choice = player.choose(id)
    await meanwhile()
    arrive()
    await choice
    // The file is kept even when its sound came too late to be played.
    expect(isSoundAvailable(id)).toBe(true)
    return getNowPlaying()?.id
  }
  expect(await playingAfter('sezsqczkpel', () => player.choose('rain'))).toBe('rain')
  expect(await playingAfter('sygfiuymzav', stopSound)).toBeUndefined()
  // With nothing in between, the late sound does start: the two cases above aren't silent just
  // because of the wait.
  expect(await playingAfter('sleqrdwhkwe', () => {})).toBe('sleqrdwhkwe')
})
