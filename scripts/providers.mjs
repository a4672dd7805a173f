/** Where the minified app keeps the ids that a deployment sets. */
const NO_IDS = /apple:(``|''|""),google:(``|''|"")/

/** The stand-in service knows its people by such tokens. @param {string} provider */
const tokenOf = (provider) => Buffer.from(JSON.stringify({ provider, subject: 'anna' })).toString('base64url')

/** What Apple's script offers to a page, with a window that answers at once. */
const APPLE = `window.AppleID = { auth: {
  init() {},
  signIn: async () => ({ authorization: { id_token: '${tokenOf('apple')}', code: 'once' } }),
} }`

/** What Google's script offers: it draws the only button that may open its window. */
const GOOGLE = `window.google = { accounts: { id: {
  initialize({ callback }) { this.callback = callback },
  renderButton(place, { width }) {
    const button = document.createElement('div')
    button.role = 'button'
    button.tabIndex = 0
    button.ariaLabel = 'Continue with Google'
    button.style.cssText = 'height: 44px; width: ' + width + 'px'
    button.onclick = () => this.callback({ credential: '${tokenOf('google')}' })
    place.replaceChildren(button)
  },
} } }`

/**
 * Lets a page sign in with Apple and Google, as on a web site that they know. What a deployment sets is filled into
 * the built app on its way to the page, and the providers' own scripts are played.
 * @param {import('playwright').Page} page
 */
export async function offerProviders(page) {
  const { hostname } = new URL(page.url())
  let isOffered = false
  await page.route(/\/assets\/.*\.js$/, async (route) => {
    const response = await route.fetch()
    const code = await response.text()
    const body = code.replace(NO_IDS, 'apple:"apple",google:"google"')
    isOffered ||= body !== code
    await route.fulfill({ response, body: body.replace(/[`'"]localhost[`'"]/g, JSON.stringify(hostname)) })
  })
  const answer = (/** @type {string} */ body) => ({ contentType: 'text/javascript', body })
  await page.route('https://appleid.cdn-apple.com/**', (route) => route.fulfill(answer(APPLE)))
  await page.route('https://accounts.google.com/**', (route) => route.fulfill(answer(GOOGLE)))
  await Promise.all([page.waitForResponse(/\/assets\/entry-.*\.js$/), page.reload()])
  if (!isOffered) throw new Error('The built app has no place for the ids of Apple and Google.')
}
