/*
 * Checks which account actions the settings sheet offers for each kind of visitor, and what it
 * tells them. Every case sets up a token and a stored profile, renders Settings once with the
 * network down, and compares the buttons on the page with a list.
 */
import { render } from 'preact'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { AuthProvider } from '../../../core/session/profile'
import { setToken } from '../../../core/session/token'
import Settings from './Settings'

/**
 * Shared by all cases; the unmount after each one empties it for the next.
 */
const root = document.body.appendChild(document.createElement('div'))

beforeEach(() => {
  localStorage.clear()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // Every request fails as it does offline, so what the sheet offers rests on the token and the
  // stored profile alone.
  vi.stubGlobal('fetch', async () => {
    throw new TypeError('Failed to fetch')
  })
})
afterEach(() => {
  render(null, root)
  setToken(null)
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

const ignore = async () => {}

/** Without a catalogue, every text shows its key. */
const SIGN_IN = 'st.acct.login'
const SAVE = 'st.acct.save'
const LINK = 'st.set.link'
const LOG_OUT = 'sat.logout'
const DELETE = 'set.deleteAccount'
/**
 * The order counts: the offers found come out in this order, so the expected lists below must
 * follow it.
 */
const OFFERS = [SIGN_IN, SAVE, LINK, LOG_OUT, DELETE]

/**
 * 'unknown' means signed in with no profile stored yet; undefined in the table means no session at
 * all.
 */
type Profile = { user?: object; babies?: object[] } | 'unknown'

it.each<[string, Profile | undefined, string[], string]>([
  ['nobody', undefined, [SIGN_IN, LINK], 'st.acct.loginText'],
  ['a phone that keeps its stories to itself', {}, [SIGN_IN, SAVE, LINK, DELETE], 'st.acct.why'],
  [
    'a saved account',
    { user: { loginEmail: 'anna@example.com', social: ['apple'] } },
    [LINK, LOG_OUT, DELETE],
    'an•••@example.com',
  ],
  [
    'an account saved with a provider',
    { user: { social: ['apple', 'google'] } },
    [LINK, LOG_OUT, DELETE],
    'st.acct.savedVia',
  ],
  ['a family whose profile hasn’t come yet', 'unknown', [LOG_OUT], 'set.title'],
  ['a family that keeps its diary', { babies: [{ id: 'mira' }] }, [SIGN_IN, SAVE, LOG_OUT], 'st.acct.why'],
])('offers %s what it can do', async (_, profile, offered, told) => {
  // An empty object is truthy, so the {} case does get a token; only undefined goes without.
  if (profile) {
    setToken('anna')
    // The defaults come first and the case overrides them. For 'unknown' this is false and nothing
    // is stored.
    const known = profile !== 'unknown' && { user: {}, babies: [], ...profile }
    if (known) localStorage.setItem('nuvika.me', JSON.stringify(known))
  }
  render(
    <AuthProvider>
      <Settings onChanged={ignore} onChat={ignore} onPoll={ignore} onClose={ignore} />
    </AuthProvider>,
    root,
  )
  // Read straight after the render, with no waiting, so the very first picture must already be
  // right.
  const buttons = [...root.querySelectorAll('button')].map(({ textContent }) => textContent)
  // Compares the exact set, so a button too many fails just like a missing one; buttons outside
  // OFFERS are ignored.
  expect(OFFERS.filter((offer) => buttons.includes(offer))).toEqual(offered)
  expect(root.textContent).toContain(told)
})
