/*
 * Drives the account sheet in a browser page, from the address field to what becomes of a code,
 * with the service replaced by a stub of fetch. The stub notes what is asked, except for the
 * profile, and answers from variables that a test may change between two steps. Where a code is
 * entered, the tests check both what the sheet shows and whether the code was claimed as a
 * transfer.
 */
import { render } from 'preact'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import '../look/tokens.css'
import { AuthProvider } from '../../../core/session/profile'
import { loadCurrentCatalogue, translate } from '../../../core/text/catalogue'
import Account from './Account'
import type { AccountMode } from './useAccountSheet'

const ANNA = 'anna@example.com'

let root: HTMLElement
/** What the service was asked to do, and how it refuses. */
let asked: string[]
let refusals: Record<string, number>
let loginEmail: string | null

beforeAll(loadCurrentCatalogue)
beforeEach(() => {
  localStorage.clear()
  localStorage.setItem('nuvika:token', 'device')
  root = document.body.appendChild(document.createElement('div'))
  asked = []
  refusals = {}
  loginEmail = null
  vi.stubGlobal('fetch', async (address: string, init?: RequestInit) => {
    // The keys of `refusals` are paths without the prefix: "/api/me/email/confirm" is looked up as
    // "/me/email/confirm".
    const path = new URL(address, location.href).pathname.replace('/api', '')
    // Answered before anything is noted, so loading the profile never shows up in `asked`.
    // `loginEmail` is read at each request, so a test can change the profile midway.
    if (path === '/me') return Response.json({ user: { id: 'family', loginEmail }, babies: [] })
    asked.push(`${path} ${init?.body ?? ''}`.trim())
    const status = refusals[path]
    return status
      ? Response.json({ error: `refused ${status}` }, { status })
      : Response.json({ token: 'other' })
  })
})
afterEach(() => {
  render(null, root)
  root.remove()
  vi.unstubAllGlobals()
})

const show = (how: AccountMode) =>
  render(
    <AuthProvider>
      <Account how={how} onClose={() => {}} onChanged={() => {}} />
    </AuthProvider>,
    root,
  )
const close = () => render(null, root)
const codeField = () => page.getByLabelText(translate('link.code'))
const emailField = () => page.getByLabelText(translate('link.email'))
const claims = () => asked.filter((request) => request.startsWith('/auth/transfer/claim'))

async function sendCode(email = ANNA) {
  await emailField().fill(email)
  await page.getByRole('button', { name: translate('link.send') }).click()
}

test('a code that was mailed to save the stories is no other, unless it can be one of the family app', async () => {
  show('save')
  await sendCode()
  refusals = { '/me/email/confirm': 400 }
  // This code has a 0 and a 1, and its refusal is the end of it. 472935 below has neither, and
  // after the same refusal it is claimed as a transfer.
  await codeField().fill('472015')
  await expect.element(page.getByRole('alert')).toHaveTextContent('refused 400')
  expect(claims()).toEqual([])

  await codeField().fill('ABI23O')
  await expect.element(page.getByRole('alert')).toHaveTextContent(translate('err.badCode'))
  expect(claims()).toEqual([])

  await codeField().fill('472935')
  await expect.element(page.getByText(translate('st.acct.in'))).toBeVisible()
  expect(claims()).toEqual(['/auth/transfer/claim {"code":"472935","swap":true}'])
})

test('stories whose address has come through are saved, though the answer got lost', async () => {
  show('ask')
  await sendCode()
  // From here on the profile already has the address, while the confirmation is refused with 410.
  // The sheet has to end as saved, without trying the code as a transfer.
  loginEmail = ANNA
  refusals = { '/me/email/confirm': 410 }
  await codeField().fill('472935')
  await expect.element(page.getByText(translate('st.acct.savedHint'))).toBeVisible()
  await expect.element(page.getByRole('button', { name: translate('link.ok') })).toHaveFocus()
  expect(claims()).toEqual([])
})

test('a sheet that was closed goes on where its code was sent, for a quarter of an hour', async () => {
  show('login')
  await sendCode()
  await expect.element(codeField()).toBeVisible()
  // The next letter has to wait, one to somebody else has not.
  await page.getByRole('button', { name: translate('link.otherEmail') }).click()
  // Capitals don't make it another address, so the wait still holds.
  await emailField().fill(ANNA.toUpperCase())
  await expect.element(page.getByRole('button', { name: translate('link.send') })).toBeDisabled()
  await sendCode('leo@example.com')
  await expect.element(codeField()).toBeVisible()

  close()
  show('save')
  // The code was sent for a login; a sheet that saves doesn't pick it up.
  await expect.element(emailField()).toBeVisible()
  const sentAt = Date.now()
  for (const [minutes, field] of [
    [14, codeField],
    [16, emailField],
  ] as const) {
    close()
    // The clock is set before the sheet is drawn again: 14 minutes after sending it returns to the
    // code, after 16 it starts with the address.
    vi.spyOn(Date, 'now').mockReturnValue(sentAt + minutes * 60_000)
    show('login')
    await expect.element(field()).toBeVisible()
  }
  // The clean-up after each test takes back stubbed globals, not this spy on the clock.
  vi.restoreAllMocks()
})
