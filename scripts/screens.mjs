// The way to each main screen, for its picture.
import { existsSync, readFileSync } from 'node:fs'
import { runnerImport } from 'vite'
import { offerProviders } from './providers.mjs'

/** @typedef {import('playwright').Page} Page */
/** @typedef {{ page: Page, language: string, text: (key: string) => string, press: (...keys: string[]) => Promise<void> }} Hand */
/** @typedef {Record<string, (hand: Hand) => Promise<unknown>>} Screens */

/** What a child drew, for messages that have a photo. */
const DRAWING = 'service/data/art/face-tock.webp'
/**
 * Waited out in full once a recording or a reading has started, so the picture shows it well under
 * way. A screen that uses it takes at least nine seconds.
 */
const NARRATED_MS = 9_000
/**
 * A fixed pause for movement that leaves no new text or role to wait for. The steps that need it
 * first wait for something they can name, where there is such a thing, and then let the screen
 * come to rest.
 */
const SETTLED_MS = 1_000
const SKETCHED_MS = 2_000
/** Narrower windows are a phone's. */
const TABLET_PX = 600

/** Before a family has told who it is. @type {Screens} */
export const FIRST_SCREENS = {
  // There is nothing to press: the picture is of the page as the caller hands it over.
  welcome: async () => {},
  'first-run-languages': askForLanguages,
  'first-run-kids': nameChild,
  'first-run-likes': chooseLikes,
  'first-run-ready': async (hand) => {
    // The first-run steps are a chain: chooseLikes calls nameChild, which calls askForLanguages.
    // This therefore has to start on the welcome page, and calling a second step of the chain
    // afterwards would look for buttons that are gone.
    await chooseLikes(hand)
    await hand.press('st.wel.pick')
    await hand.page.getByText(hand.text('st.wel.ready')).waitFor()
  },
  'sign-in': async ({ page, press, text }) => {
    // Half an address is typed and nothing is sent, so the form stays as it is for the picture.
    await press('st.wel.signIn')
    await page.getByLabel(text('link.email')).fill('anna')
  },
  'sign-in-ways': async ({ page, press, text }) => {
    // This has to come before the press, because it reloads the page and a dialog opened earlier
    // would be lost.
    await offerProviders(page)
    await press('st.wel.signIn')
    await page.getByRole('button', { name: text('st.acct.byEmail') }).waitFor()
  },
  'sign-in-code': (hand) => signInWith(hand, '472'),
  'signed-in': async (hand) => {
    // The service is asked for a device sign-in first, and its answer is later given to the claim
    // of the code. The app thus gets an account that the service knows, although nobody mailed it
    // this code.
    const answer = await hand.page.request.post(new URL('/api/auth/device', hand.page.url()).href)
    const json = await answer.json()
    await hand.page.route('**/auth/transfer/claim', (route) => route.fulfill({ json }))
    // Six digits are enough to go on without a button, so the route above must stand before they
    // are typed. The three digits of 'sign-in-code' leave the field waiting for more.
    await signInWith(hand, '472915')
    await hand.page.getByText(hand.text('st.acct.in')).waitFor()
  },
  'accounts-found': async (hand) => {
    await findAccounts(hand)
  },
  'sign-in-found': async (hand) => {
    await findAccounts(hand)
    // The offer to restore is turned down first, so that the sign-in button can be reached. The
    // accounts found are then expected again inside the sign-in dialog.
    await hand.press('restore.fresh', 'st.wel.signIn')
    await hand.page.getByRole('dialog').getByText(hand.text('st.restore.back')).first().waitFor()
  },
}

/** @type {Screens} */
export const SCREENS = {
  home: (hand) => storyOfDay(hand).waitFor(),
  // The heading is moved to the middle of the window, so that the shelf below it is in the picture
  // too. Playwright's own scrolling would stop as soon as the heading could be seen.
  shelves: ({ page, text }) =>
    page
      .getByRole('heading', { name: text('st.shelf.classic') })
      .evaluate((heading) => heading.scrollIntoView({ block: 'center' })),
  'search-open': ({ press }) => press('search.open'),
  search: ({ press }) => press('search.open', 'st.about.worry'),
  bookshelf: (hand) => openTab(hand, 'st.tab.library'),
  play: (hand) => openTab(hand, 'st.tab.toys'),
  'colouring-pictures': openColouring,
  colouring: openPainting,
  'colouring-colours': async (hand) => {
    await openPainting(hand)
    await hand.press('st.color.more')
    await hand.page.waitForTimeout(SETTLED_MS)
  },
  'colouring-wait': async (hand) => {
    await openColouring(hand)
    const { page, text } = hand
    // Only the covers are drawn ahead.
    const last = page.getByRole('button', { name: text('st.color.page').replace('{n}', '3') })
    // The third picture is pressed, by a name made from the text with 3 in the place of {n}. A
    // cover would not do, since its drawing is there already and there would be no wait to show.
    await last.click()
    await page.waitForTimeout(SETTLED_MS)
    await hand.press('st.color.levelBig')
    await page.waitForTimeout(SKETCHED_MS)
  },
  world: (hand) => openTab(hand, 'st.tab.world'),
  'hero-card': async ({ page, press }) => {
    await press('st.tab.world')
    // The name is given in both spellings and tied to its beginning, so one pattern serves either
    // language. Looking inside main leaves out buttons that stand elsewhere, such as in a dialog.
    await page
      .locator('main')
      .getByRole('button', { name: /^(Мира|Mira)/ })
      .click()
  },
  'hero-new': ({ press }) => press('st.tab.world', 'st.world.addHero', 'st.role.girl'),
  voice: openVoice,
  'voice-link': async (hand) => {
    await openVoice(hand)
    await hand.press('st.ask.send')
    await hand.page.getByText('?voice=').waitFor()
  },
  'voice-recording': async (hand) => {
    await openVoice(hand)
    await hand.press('st.voices.here')
    // The microphone is allowed before the recording starts, so that no question of the browser
    // stands in the way. The consent is then found by its text, because press looks for buttons
    // and nothing else.
    await hand.page.context().grantPermissions(['microphone'])
    await hand.page.getByText(hand.text('st.rec.consent')).click()
    await hand.press('st.rec.start')
    await hand.page.waitForTimeout(NARRATED_MS)
  },
  'story-world': openWorld,
  'world-hero': async (hand) => {
    await openWorld(hand)
    await hand.page
      .getByRole('dialog')
      .getByRole('button', { name: /(Тук|Tock)$/ })
      .click()
  },
  'account-save': async ({ page, press, text }) => {
    await press('set.title', 'st.acct.save')
    await page.getByLabel(text('link.email')).waitFor()
  },
  'account-saved': async (hand) => {
    const answer = { loginEmail: 'anna@example.com' }
    // The confirmation is answered here, before enterCode types the code that sends it.
    // 'account-refused' takes the same steps without this route, so there the service itself turns
    // the code down.
    await hand.page.route('**/me/email/confirm', (route) => route.fulfill({ json: answer }))
    await enterCode(hand)
    await hand.page.getByText(hand.text('st.acct.savedHint')).waitFor()
  },
  'account-refused': async (hand) => {
    await enterCode(hand)
    await hand.page.getByRole('alert').waitFor()
  },
  settings: async ({ page, press, text }) => {
    await press('set.title')
    await page.getByText(text('whatsNew.title')).waitFor()
  },
  'settings-saved': openSavedSettings,
  'settings-unsent': async (hand) => {
    // One message that waits to be sent. It goes into page storage before openSavedSettings
    // reloads the page, so the app finds it when it starts.
    const queue = JSON.stringify([{ id: 'thanks', path: '/feedback', body: { id: 'thanks' }, chat: true }])
    // Sending has to fail, or the queue would be empty by the time of the logout and the app would
    // have no loss to warn of.
    await hand.page.route('**/api/feedback', (route) => route.abort())
    await hand.page.evaluate((waiting) => localStorage.setItem('nuvika:queue', waiting), queue)
    await openSavedSettings(hand)
    await hand.press('sat.logout')
    await hand.page.getByText(hand.text('st.lose.go')).waitFor()
  },
  'settings-leaving': ({ press }) => press('set.title', 'set.deleteAccount'),
  'settings-build': async ({ page, press }) => {
    await press('set.title')
    // The build line has to be tapped five times. It is found by its beginning, so a new version
    // number does not matter.
    for (let tap = 0; tap < 5; tap++) await page.getByText('Fenwyn · v').click()
  },
  'survey-invitation': inviteToSurvey,
  survey: openSurvey,
  'survey-missing': answerFirst,
  'survey-english': async (hand) => {
    await answerFirst(hand)
    // The last press chooses an answer and leaves it unsent. 'survey-thanks' goes the same way and
    // adds the send button.
    await hand.press('st.poll.next', 'st.poll.job.road', 'st.poll.next', 'st.poll.en.second')
  },
  'survey-thanks': async (hand) => {
    await answerFirst(hand)
    await hand.press('st.poll.next', 'st.poll.job.road', 'st.poll.next', 'st.poll.en.second', 'st.poll.send')
  },
  'settings-reading': ({ press }) => press('set.title', 'st.set.playback'),
  'settings-languages': ({ press }) => press('set.title', 'st.set.languages'),
  'settings-look': ({ press }) => press('set.title', 'st.set.appearance'),
  link: openLink,
  'link-expired': async (hand) => {
    // The code is reported as gone from the first poll on, so the screen need not wait for a real
    // one to run out. The route comes first because opening the link starts the polling.
    await hand.page.route('**/api/auth/qr/poll', (route) => route.fulfill({ status: 410, json: {} }))
    await hand.press('set.title', 'st.set.link')
    await hand.page.getByText(hand.text('qr.gone')).waitFor()
  },
  'link-who': meetLogin,
  'link-others': async (hand) => {
    await meetLogin(hand)
    await hand.press('who.no')
  },
  'link-code': async (hand) => {
    await openLink(hand)
    await hand.press('qr.byCode')
  },
  'whats-new': ({ press }) => press('set.title', 'whatsNew.title'),
  chat: openChat,
  'chat-empty': async ({ press, page }) => {
    // An empty list stands in for the conversation, whatever the service holds for this family.
    // With no message to wait for, the text field tells that the chat is open.
    await page.route('**/api/messages?*', (route) => route.fulfill({ json: [] }))
    await press('set.title', 'set.bug')
    await page.getByRole('dialog').getByRole('textbox').waitFor()
  },
  'chat-draft': async (hand) => {
    await openChat(hand)
    // Both files come from memory and take the place of a file chooser. The photo has real bytes
    // because it is drawn; of the document four bytes are enough, as its name is what the picture
    // shows.
    await hand.page.getByLabel(hand.text('bug.attach')).setInputFiles([
      { name: 'photo.webp', mimeType: 'image/webp', buffer: readFileSync(DRAWING) },
      {
        name:
          hand.language === 'ru' ? 'Рисунок Миры, вечер вторника.pdf' : 'Mira’s drawing, Tuesday evening.pdf',
        mimeType: 'application/pdf',
        buffer: Buffer.from('%PDF'),
      },
    ])
    await hand.page.getByLabel(hand.text('row.photoDrop')).waitFor()
  },
  'chat-answering': async (hand) => {
    await openChat(hand)
    // Several messages can have a reply button. press takes the last match, so it is the lowest
    // message that gets answered.
    await hand.press('chat.reply')
  },
  'chat-text': (hand) => readLetter(hand, LETTERS.text),
  'chat-table': async (hand) => {
    await readLetter(hand, LETTERS.text)
    await hand.press('ai.tableFull')
  },
  'chat-photos': (hand) => readLetter(hand, LETTERS.plain, 'photo', 'video', 'file'),
  'chat-photo': async (hand) => {
    await readLetter(hand, LETTERS.plain, 'photo')
    await hand.press('photo.open')
  },
  'chat-sounds': async (hand) => {
    await readLetter(hand, LETTERS.plain, 'clips', 'sounds')
    // The sound to play is found by its place, the first button of the last list item, so the
    // order in which a letter shows its enclosures matters here.
    await hand.page.getByRole('dialog').locator('li').last().getByRole('button').first().click()
  },
  'chat-offers': async (hand) => {
    await readLetter(hand, LETTERS.test, 'answers', 'rate')
    // This label is written out and not looked up with text(), so it is the same whatever the
    // language.
    await hand.page.getByRole('button', { name: 'Much better' }).click()
  },
  'chat-recovery': async (hand) => {
    await readLetter(hand, LETTERS.plain, 'recovery')
    await hand.press('chat.recovery')
  },
  'chat-reaction': async (hand) => {
    await openChat(hand)
    await hand.press('chat.react')
  },
  order: async ({ page, press, text }) => {
    await press('st.compose')
    await page.getByText(text('st.order.optional')).waitFor()
    await page.waitForTimeout(SETTLED_MS)
  },
  'order-ideas': ({ press }) => press('st.compose', 'st.about.worry'),
  'order-styles': ({ press }) => press('st.compose', 'st.style.watercolor'),
  'order-tales': ({ press }) => press('st.compose', 'st.order.fromTale'),
  making: async ({ page, press, text }) => {
    await press('st.compose')
    // The name must match exactly: press also accepts longer names that begin with the same words,
    // and would take the last of them.
    await page.getByRole('button', { name: text('st.order.go'), exact: true }).click()
    await page.getByText(text('st.make.scenes')).waitFor()
    await page.waitForTimeout(SKETCHED_MS)
  },
  'book-cover': openBook,
  book: async (hand) => {
    await openBook(hand)
    await hand.press('st.player.play')
    await hand.page.waitForTimeout(NARRATED_MS)
  },
  'book-menu': async (hand) => {
    await openBook(hand)
    await hand.press('st.book.read', 'st.book.how')
  },
  'public-story': (hand) => followLink(hand, 's'),
  'public-story-end': async (hand) => {
    // The text to stop at depends on whose book it is: a linked story ends on the share title,
    // while openEnd waits for the question about a rating.
    await followLink(hand, 's')
    await turnToEnd(hand, 'st.share.endTitle')
  },
  'closed-link': ({ page }) => page.goto(new URL('/?s=closed', page.url()).href),
  'shared-story': (hand) => followLink(hand, 'share'),
  'share-sheet': async (hand) => {
    await openBook(hand)
    // WebKit on Linux lets everybody copy.
    await hand.page.context().grantPermissions?.(['clipboard-write'])
    await hand.press('st.share.btn', 'st.share.copy')
    await hand.page.getByText(hand.text('st.share.active')).waitFor()
  },
  'share-video': async (hand) => {
    await openBook(hand)
    await hand.press('st.share.btn')
    // This is a tab and not a button, so press would not find it.
    await hand.page.getByRole('tab', { name: hand.text('st.share.tabVideo') }).click()
  },
  'share-video-making': async (hand) => {
    await openBook(hand)
    await hand.press('st.share.btn')
    await hand.page.getByRole('tab', { name: hand.text('st.share.tabVideo') }).click()
    await hand.press('st.share.makeVideo')
    // The picture is taken while the video is being made, as soon as the stage of mixing is named.
    // That name may stand in more than one place, hence the first.
    await hand.page.getByText(hand.text('st.share.stageMix')).first().waitFor()
  },
  'book-end-rate': openEnd,
  'book-end': async (hand) => {
    await openEnd(hand)
    await hand.page.getByText(hand.text('st.rate.3')).click()
    await hand.page.waitForTimeout(SETTLED_MS)
  },
  toy: openToy,
  'toy-scene': openScene,
  'toy-found': findTock,
  'toy-game': async (hand) => {
    await findTock(hand)
    await hand.press('st.play.next')
    await hand.page.waitForTimeout(SETTLED_MS)
  },
  'toy-end': playToEnd,
  'toy-skills': async (hand) => {
    await playToEnd(hand)
    // The button wants a long press. The pointer is moved there, held down until the dialog
    // appears and released only then; a click would let go at once.
    await hand.page.getByText(hand.text('st.adults.open')).hover()
    await hand.page.mouse.down()
    await hand.page.getByRole('dialog').waitFor()
    await hand.page.mouse.up()
  },
  'night-light': async (hand) => {
    await openBook(hand)
    await hand.press('snd.light')
  },
}

/** @param {Page} page @param {string} path @param {(answer: any) => object} change */
const answerWith = (page, path, change) =>
  page.route(`**/api${path}`, async (route) => {
    // The request still goes to the service. Status and headers of its answer are kept, and only
    // the body is replaced by what `change` makes of it.
    const response = await route.fetch()
    await route.fulfill({ response, json: change(await response.json()) })
  })

/** A conversation as it may be on any evening. @param {Hand} hand */
async function openChat({ page, language, press, text }) {
  // Any language other than Russian gets the English words, here and in the other samples of this
  // kind.
  const say = (/** @type {string} */ russian, /** @type {string} */ english) =>
    language === 'ru' ? russian : english
  // Builds a time of day counted back from today, so the conversation never grows old. setDate
  // crosses months by itself: on the first of March, at(1, 20, 14) is 20:14 on the last day of
  // February. The result is written in UTC.
  const at = (/** @type {number} */ daysAgo, /** @type {number} */ hour, /** @type {number} */ minute) => {
    const time = new Date()
    time.setDate(time.getDate() - daysAgo)
    time.setHours(hour, minute)
    return time.toISOString()
  }
  // Family, developers, family: `fromDev` tells the sides apart. The last message carries the
  // photo that openChat waits for.
  const thread = [
    {
      id: 'frogs',
      fromDev: false,
      text: say(
        'Третий вечер просим одно и то же: дождь, но без лягушек. Можно?',
        'Third evening in a row we ask for the same thing: rain, but no frogs. Could you?',
      ),
      at: at(1, 20, 14),
    },
    {
      id: 'rain',
      fromDev: true,
      text: say(
        'Лягушки старались, но мы поняли. Вот дождь, в котором все молчат.',
        'The frogs did their best, but we understand. Here is a rain in which everybody is quiet.',
      ),
      at: at(0, 11, 2),
      cards: { audio: [], sounds: ['sleqrdwhkwe'], choices: [] },
    },
    {
      id: 'asleep',
      fromDev: false,
      text: say(
        'Уснула на второй минуте. Утром нарисовала вам Тука',
        'Asleep in the second minute. In the morning she drew Tock for you',
      ),
      at: at(0, 19, 5),
      photos: ['tock'],
    },
  ]
  // The routes are set before the chat is opened, because opening it asks for the messages. The
  // photo has an address of its own and needs the second route.
  await page.route('**/api/messages?*', (route) => route.fulfill({ json: thread }))
  await page.route('**/api/messages/photos/*', (route) => route.fulfill({ path: DRAWING }))
  await press('set.title', 'set.bug')
  // Waiting for the photo means the thread is drawn. Playwright refuses a locator that matches
  // twice, so a second picture in this dialog would make the step fail.
  await page.getByRole('dialog').locator('img').waitFor()
  await page
    .getByLabel(text('bug.placeholder'))
    .fill(say('Теперь спрашивает, куда делись лягушки', 'Now she asks where the frogs have gone'))
}

/** What the developers write, in Russian and in English. */
const LETTERS = {
  plain: ['Вот что получилось.', 'Here is what came of it.'],
  test: [
    'Хотите послушать первыми? [Новые голоса](app://test/0a1b2c3d)',
    'Would you like to listen first? [New voices](app://test/0a1b2c3d)',
  ],
  text: [
    `**Добрый вечер!** Спасибо, что пишете. Вот [как устроен дневник](app://help-records).

- Новые голоса уже в приложении
- Подробнее о них: https://fenwyn.test/voices.

| Голос | С какого возраста | Что читает лучше всего |
| --- | --- | --- |
| Бабушка | 2 | сказки о зверях, которые долго не могли уснуть, потому что ждали первого снега |
| Девятый номер | 4 | всё, что едет |`,
    `**Good evening!** Thank you for writing. This is [how the diary works](app://help-records).

- The new voices are in the app
- More about them: https://fenwyn.test/voices.

| Voice | From what age | What it reads best |
| --- | --- | --- |
| Grandma | 2 | stories of animals who couldn’t fall asleep, because they were waiting for the first snow |
| Number Nine | 4 | everything that drives |`,
  ],
}

/**
 * A letter of the developers, as the family finds it in its chat.
 * @param {Hand} hand
 * @param {string[]} letter
 * @param {import('../service/sampleLetter.ts').Enclosure[]} enclosures
 */
async function readLetter({ page, language, press, text }, [russian, english], ...enclosures) {
  const words = (language === 'ru' ? russian : english) ?? ''
  // Enclosures are named like ticked boxes of a form: 'photo' and 'video' become { photo: 'on',
  // video: 'on' } beside the text.
  const form = { do: 'write', text: words, ...Object.fromEntries(enclosures.map((name) => [name, 'on'])) }
  // Runs in the page, because the token lies in its storage. The token gives the account's id, and
  // the letter is addressed to that id. The form is passed as an argument, since a function sent
  // to the page cannot see the variables around it.
  await page.evaluate(async (form) => {
    const headers = { Authorization: `Bearer ${localStorage.getItem('nuvika:token')}` }
    const { user } = await (await fetch('/api/me', { headers })).json()
    await fetch('/api/_outside', { method: 'POST', body: new URLSearchParams({ ...form, account: user.id }) })
  }, form)
  // The chat is opened after the letter has been accepted, so the letter is there when the
  // messages are fetched.
  await press('set.title', 'set.bug')
  await page
    .getByRole('button', { name: text('chat.reply') })
    .first()
    .waitFor()
}

/** Of a family that can sign in anywhere. @param {Hand} hand */
async function openSavedSettings({ page, press }) {
  // The app already asked who it is when it started, so the changed answer takes effect with the
  // reload below.
  await answerWith(page, '/me', (me) => ({ ...me, user: { ...me.user, loginEmail: 'anna@example.com' } }))
  await page.reload()
  await press('set.title')
  // The address appears with just its first two letters before the at sign. Seeing it proves that
  // the changed answer has arrived.
  await page.getByText('an•••@example.com').waitFor()
}

/** A family that was away for a while comes back at noon. @param {Hand} hand */
async function inviteToSurvey({ page, press, text }) {
  // The hour is set to 12 and the minutes stay: at 21:40 the page believes it is 12:40. The clock
  // stands still from then on, but timers go on running.
  await page.clock.setFixedTime(new Date().setHours(12))
  await page.evaluate(() => {
    localStorage.setItem('st.poll.first', '1')
    localStorage.setItem('st.poll.back', '1')
  })
  // Leaving for the library and coming back lets the app look at the two marks again. A reload is
  // not needed.
  await press('st.tab.library', 'sat.stories')
  await page.getByText(text('st.poll.title.risk')).waitFor()
}

/** @param {Hand} hand */
async function openSurvey(hand) {
  await inviteToSurvey(hand)
  await hand.press('st.poll.go', 'st.poll.risk.voice', 'st.poll.risk.forget')
}

/** @param {Hand} hand */
async function answerFirst(hand) {
  await openSurvey(hand)
  await hand.press('st.poll.next', 'st.poll.miss.english', 'st.poll.miss.else')
}

/** @param {Hand} hand */
async function openLink({ page, press, text }) {
  await press('set.title', 'st.set.link')
  await page.getByRole('link', { name: text('sat.openMain') }).waitFor()
}

/** The family app has approved the code, for one of the family. @param {Hand} hand */
async function meetLogin(hand) {
  const who =
    hand.language === 'ru'
      ? { name: 'Анна', family: ['Мира', 'Лев'] }
      : { name: 'Anna', family: ['Mira', 'Leo'] }
  // Every poll is answered as approved, so the first one already leads to the question of who is
  // signing in. It has to be in place before the link is opened.
  await hand.page.route('**/api/auth/qr/poll', (route) =>
    route.fulfill({ json: { status: 'approved', who } }),
  )
  await hand.press('set.title', 'st.set.link')
  await hand.page.getByText(hand.text('who.yes')).waitFor()
}

/** Types a code that was mailed before. @param {Hand} hand @param {string} code */
async function signInWith({ page, press, text }, code) {
  const sent = { email: 'anna@example.com', login: true, at: Date.now() }
  // With this note in storage the sign-in opens at the field for the code; without it, it would
  // ask for the address first. So it is written before the button is pressed.
  await page.evaluate((note) => localStorage.setItem('stories.acctPending', note), JSON.stringify(sent))
  await press('st.wel.signIn')
  await page.getByLabel(text('link.code')).fill(code)
}

/** An Android phone on which the app was installed before. @param {Hand} hand */
async function findAccounts({ page, language, text }) {
  /** @type {{ module: typeof import('../tests/phone/phone.ts') }} */
  const { module } = await runnerImport('./tests/phone/phone.ts')
  // The context has to become an Android phone before the reload below, since the app looks for
  // earlier accounts as it starts.
  await module.createPhone('android').wrap(page.context())
  const lastSeenAt = '2026-11-28T19:40:00Z'
  const heroes = language === 'ru' ? ['Мира', 'Лев'] : ['Mira', 'Leo']
  // Two kinds of account: one with heroes and a count of stories, and one of which nothing but the
  // last visit is known.
  const found = [
    { userId: 'mother', lastSeenAt, stories: { heroes, count: 12 } },
    { userId: 'old', lastSeenAt },
  ]
  await page.route('**/auth/device/restore/find', (route) => route.fulfill({ json: { found } }))
  await page.reload()
  await page.getByRole('dialog').getByText(text('st.restore.back')).first().waitFor()
}

/** A code that no letter told. @param {Hand} hand */
async function enterCode({ page, press, text }) {
  await press('set.title', 'st.acct.save')
  await page.getByLabel(text('link.email')).fill('anna@example.com')
  // The code field appears after a letter has been asked for, so this request really goes out. The
  // last line then types a code without pressing anything more.
  await press('link.send')
  await page.getByLabel(text('link.code')).fill('100000')
}

/** @param {Hand} hand */
async function openColouring({ page, press }) {
  await press('st.tab.toys')
  const story = page
    .getByRole('main')
    .getByRole('button', { name: /^(Бум, сказал хвост|Boom, said the tail)/ })
  await story.last().click()
  await page.waitForTimeout(SKETCHED_MS)
}

/** @param {Hand} hand */
async function openPainting(hand) {
  await openColouring(hand)
  await hand.press('st.color.levelLittle')
  const canvas = hand.page.locator('[role=img] canvas')
  await canvas.waitFor()
  await hand.page.waitForTimeout(SETTLED_MS)
  // The clicks below are given in window coordinates, so the canvas has to be measured after it
  // has settled. A canvas of 360 by 480 at (15, 100) is touched in its middle, (195, 340), and
  // near its top, (105, 140). Those places have to lie inside areas that can be filled.
  const { x = 0, y = 0, width = 0, height = 0 } = (await canvas.boundingBox()) ?? {}
  await hand.page.mouse.click(x + width / 2, y + height / 2)
  await hand.page.mouse.click(x + width / 4, y + height / 12)
}

/** A play story, with the phone on its side. @param {Hand} hand */
async function openToy({ page, press }) {
  const { width = 0, height = 0 } = page.viewportSize() ?? {}
  // A phone of 390 by 844 becomes 844 by 390, while a window of 600 or more keeps its shape. This
  // happens before the story opens, so it is laid out for the wide screen from the start.
  if (width < TABLET_PX)
    await page.setViewportSize({ width: Math.max(width, height), height: Math.min(width, height) })
  await press('st.tab.toys')
  await page
    .getByText(/Спи, Тук|Good night, Tock/)
    .first()
    .click()
}

/** @param {Hand} hand */
async function openScene(hand) {
  await openToy(hand)
  // The tab is called the same in some languages.
  await hand.page.getByLabel(hand.text('st.play.start'), { exact: true }).click()
  // The button for playing again belongs to a running scene, so it tells that the start screen is
  // gone.
  await hand.page.getByLabel(hand.text('st.play.again')).waitFor()
  await hand.page.waitForTimeout(SETTLED_MS)
}

/** The place that the first scene asks for is the largest, so it comes first. @param {Hand} hand */
async function findTock(hand) {
  await openScene(hand)
  await hand.page
    .getByRole('button', { name: hand.text('st.book.spot') })
    .first()
    .click()
  // The way on appears once the right place was touched. Callers rely on it: 'toy-game' and
  // playToEnd press it next.
  await hand.page.getByRole('button', { name: hand.text('st.play.next') }).waitFor()
}

/** Its one scene leads to the end. @param {Hand} hand */
async function playToEnd(hand) {
  // The story is cut to its first scene on its way to the page, so one find is enough to finish
  // it. The route must come before findTock opens the story, or the page would already hold all
  // the scenes.
  await hand.page.route(/\/stories\/tock-\w+\?/, async (route) => {
    const response = await route.fetch()
    const story = await response.json()
    await route.fulfill({ response, json: { ...story, scenes: story.scenes.slice(0, 1) } })
  })
  await findTock(hand)
  await hand.press('st.play.next')
  await hand.page.getByText(hand.text('st.play.end')).waitFor()
}

/** A world opens from the cover of one of its stories. @param {Hand} hand */
async function openWorld({ page }) {
  await page
    .getByRole('button', { name: /Бум, сказал хвост|Boom, said the tail/ })
    .first()
    .click()
  await page.getByRole('button', { name: /Папоротниковая долина|Fern Valley/ }).click()
}

/** @param {Hand} hand */
async function openVoice({ page, press, text }) {
  await press('st.tab.world')
  await page.getByRole('tab', { name: text('st.voices.tab') }).click()
  await page
    .getByRole('main')
    .getByRole('button', { name: /^(Папа|Dad)/ })
    .click()
}

/** A tab is fetched when it is opened first. @param {Hand} hand @param {string} tab */
async function openTab({ page, press }, tab) {
  await press(tab)
  // It is enough that the heading exists: a tab may keep it out of sight, and waiting for it to be
  // visible would then never end.
  await page.locator('main h1, h1').first().waitFor({ state: 'attached' })
}

/** Whoever starts before the languages are known is not asked for them. @param {Hand} hand */
async function askForLanguages({ page, press }) {
  await page.waitForFunction(() => localStorage.getItem('stories.c.langs') !== null)
  await press('sat.start')
}

/** @param {Hand} hand */
async function nameChild(hand) {
  const { page, press, text, language } = hand
  await askForLanguages(hand)
  await press('sat.babyGo')
  await page.getByLabel(text('st.order.kid')).fill(language === 'ru' ? 'Мира' : 'Mira')
  // The year of birth makes the child about five at any time: in 2024 it is 2019. An exact match
  // keeps out longer texts that contain the year.
  await page.getByText(String(new Date().getFullYear() - 5), { exact: true }).click()
}

/** @param {Hand} hand */
async function chooseLikes(hand) {
  const { page, press } = hand
  await nameChild(hand)
  // The page names the month itself, in the language it is set to, so no list of months is needed
  // here. Any year would do, as just the month is written.
  const january = await page.evaluate(() =>
    new Intl.DateTimeFormat(document.documentElement.lang, { month: 'long' }).format(new Date(2024, 0)),
  )
  // Letter case is ignored because some languages write months small in running text, while a
  // button may begin with a capital.
  await page.getByRole('button', { name: new RegExp(`^${literally(january)}$`, 'iu') }).click()
  // Without the exact match, 1 would also be found in 10, 21 and every other text with that digit.
  await page.getByText('1', { exact: true }).click()
  await press('sat.babyGo', 'st.topic.space', 'st.topic.funny')
}

/** @param {Hand} hand */
const storyOfDay = ({ page, text }) =>
  page.getByRole('main').getByRole('button', { name: withAny(text('st.today.day')) })

/** @param {Hand} hand */
async function openBook(hand) {
  const { page, text } = hand
  await storyOfDay(hand).click()
  await page.getByRole('button', { name: text('st.book.read'), exact: true }).waitFor()
  await page.waitForTimeout(SETTLED_MS)
}

/** @param {Hand} hand */
async function openEnd(hand) {
  await openBook(hand)
  await turnToEnd(hand, 'st.rate.ask')
}

/** Opens the page of a story that somebody sent. @param {Hand} hand @param {string} parameter */
async function followLink({ page, language }, parameter) {
  const story = language === 'ru' ? 'hedgehog-ru' : 'hedgehog-en'
  // Only the origin of the current page is kept; path and query are replaced. The page starts
  // anew, as it does for somebody who opens a link.
  await page.goto(new URL(`/?${parameter}=${story}`, page.url()).href)
  // A shared book stands in a frame of its own.
  const place = parameter === 'share' ? page.frameLocator('iframe') : page
  // A page and a frame are searched in the same way, so one wait serves both kinds of link.
  await place
    .getByRole('heading', { name: /hedgehog|Ёжик/ })
    .first()
    .waitFor()
  await page.waitForTimeout(SETTLED_MS)
}

/** @param {Hand} hand @param {string} last what stands there */
async function turnToEnd(hand, last) {
  await hand.press('st.book.read')
  // The End key on the slider jumps to the last page known so far, which saves turning each page.
  await hand.page.getByRole('slider', { name: hand.text('st.book.pages') }).press('End')
  const end = hand.page.getByText(hand.text(last))
  // While its letters still arrive, a book can grow by a page.
  const next = hand.page.getByRole('button', { name: hand.text('st.book.next') })
  // Waits for the end or for the button to the next page, whichever comes first; `first` is needed
  // since both may be there. If a book grew by one page after the jump, the button is seen and
  // pressed once, the next round finds the end without it, and the loop stops. If neither appears,
  // the wait fails and so does the screen.
  while (
    await end
      .or(next)
      .first()
      .waitFor()
      .then(() => next.isVisible())
  ) {
    await next.click()
    // The turn has to be over before the next round, or the button of the page just left could be
    // counted again.
    await hand.page.waitForTimeout(SETTLED_MS)
  }
  // The button may vanish between the wait and the look at it, so leaving the loop does not yet
  // prove that the end is there.
  await end.waitFor()
}

/** Finds its way by the words on the screen, as a person does. @param {Page} page @param {string} language @returns {Promise<Hand>} */
export async function handOn(page, language) {
  const texts = await textsOf(language)
  // An unknown key is returned as it is. A step that uses it then fails to find its words, and the
  // key shows up in the error.
  const text = (/** @type {string} */ key) => texts[key] ?? key
  return {
    page,
    language,
    text,
    // Keys are pressed in the order given, each after the click before it. Playwright waits for a
    // button to appear, so a key may name one that the previous press brings.
    async press(...keys) {
      // What opened last lies on top.
      for (const key of keys)
        await page
          .getByRole('button', { name: startingWith(text(key)) })
          .last()
          .click()
    },
  }
}

/** @param {string} words */
const startingWith = (words) => new RegExp(`^${literally(words)}(?!\\p{L})`, 'u')

/** Whatever stands in the place of its values. @param {string} words */
const withAny = (words) =>
  new RegExp(
    words
      .split(/\s*\{\w+\}\s*/)
      .map(literally)
      .join('.+'),
    'u',
  )

/** @param {string} words */
export const literally = (words) => words.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')

/** @param {string} language @returns {Promise<Record<string, string>>} */
export async function textsOf(language) {
  // A language without a file of its own falls back to the Russian texts. Paths count from the
  // working directory, so the script has to be started at the root of the project.
  const file = [`i18n/${language}.ts`, 'i18n/ru.ts'].find((one) => existsSync(one))
  // The texts are TypeScript, which Vite turns into a module that can run here.
  const { module } = await runnerImport(`./${file}`)
  return module.default
}
