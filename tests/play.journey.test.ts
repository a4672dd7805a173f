/*
 * Plays the toys in a real browser as a child would, with the service or the phone disturbed on
 * purpose. A test opens the app, sets faults or changed scenes before the toy is opened, and then
 * goes from scene to scene by touching places and pressing Next. What it checks is the text on the
 * screen, the marked word of the narration, the calls that reached the phone, or the errors of the
 * page.
 */
import type { Page } from 'playwright'
import { afterAll, expect, it } from 'vitest'
import type { Scene, Story } from '../shared/stories/records'
import { closeBrowser, openApp } from './app'
import { createPhone } from './phone/phone'

afterAll(closeBrowser)

const ASIDE = { viewport: { width: 844, height: 390 } }
const HOLD_MS = 1_800
/** A reply that nobody says keeps the way on shut for less. */
const ANSWER_MS = 4_000
/** Whoever does nothing hears the call again then. */
const CALLED_AGAIN_MS = 14_000

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const next = (page: Page) => button(page, 'Next')
/**
 * Passes over a `main` that lies within something inert, so the index counts, from zero, only the
 * places of the screen in use.
 */
const place = (page: Page, index: number) =>
  page.locator('main:not([inert] *)').getByLabel('Touch').nth(index)

async function openToy(page: Page, url: string, title = 'Good night, Tock!') {
  await page.goto(url)
  await page.getByRole('navigation').getByRole('button', { name: 'Play', exact: true }).click()
  await page.getByText(title).click()
  await startPlaying(page)
}
const startPlaying = (page: Page) => page.getByLabel('Play', { exact: true }).click()

/** The story as the service has it, with other scenes. */
const changeScenes = (page: Page, change: (scenes: Scene[]) => Scene[]) =>
  page.route(/stories\/tock-en\?/, async (route) => {
    // The real answer is fetched and only its scenes are replaced. The route must be in place
    // before the story is asked for.
    const answer = await route.fetch()
    const story: Story = await answer.json()
    await route.fulfill({ response: answer, json: { ...story, scenes: change(story.scenes ?? []) } })
  })

/**
 * The mouse stays down over the lock for the whole hold; an ordinary click would let go at once.
 */
async function leave(page: Page) {
  await button(page, 'To leave, hold the lock').hover()
  await page.mouse.down()
  await page.waitForTimeout(HOLD_MS)
  await page.mouse.up()
}

it('keeps a child in its play story, from one to the next, until a parent holds the lock', async () => {
  const phone = createPhone('android')
  const app = await openApp({ phone, ...ASIDE })
  const { page } = app
  // With one scene left, a single touch and Next lead to the end, where the next story is offered.
  await changeScenes(page, (scenes) => scenes.slice(0, 1))
  await openToy(page, app.url)
  // Had one of these led out of the story, the place touched next could not be found.
  for (let press = 0; press < 15; press += 1) phone.pressBack()
  await place(page, 0).click()
  await next(page).click()
  await page.getByText('The little bus goes home').last().click()
  await startPlaying(page)
  for (let press = 0; press < 15; press += 1) phone.pressBack()
  await leave(page)
  await page.getByRole('navigation').getByRole('button', { name: 'Play', exact: true }).click()
  // One turn each way for two stories: going from one to the next must not turn the phone back in
  // between. The same holds for the pin below.
  await expect
    .poll(() => phone.callsOf('StoryPlayer', 'turn'))
    .toEqual([{ landscape: true }, { landscape: false }])
  expect(phone.callsOf('StoryPlayer', 'pin')).toEqual([{ on: true }, { on: false }])
  expect(app.errors).toEqual([])
  await app.close()
})

it('goes on without its narration, which comes back with the network', async () => {
  const app = await openApp(ASIDE)
  const { page } = app
  // The second scene repeats the first at second 2. The default only stands in for a story without
  // scenes.
  await changeScenes(page, ([first = { at: 0 }]) => [first, { ...first, at: 2 }])
  app.service.faults.set({ kind: 'drop', path: '/stories/audio' })
  await openToy(page, app.url)
  await page.getByText('Where is he?').waitFor()
  await place(page, 0).click()
  await page.getByText('There he is').waitFor()
  // The first scene has to open the way on without a voice before the faults are lifted.
  await next(page).waitFor()

  app.service.faults.reset()
  await next(page).click()
  // The word that the voice is at.
  await page.locator('main b').first().waitFor()
  expect(app.errors).toEqual([])
  await app.close()
})

it('says the first words to a child who was faster than the narration', async () => {
  const app = await openApp(ASIDE)
  app.service.faults.set({ kind: 'slow', path: '/stories/audio', ms: 2_000 })
  await openToy(app.page, app.url)
  await app.page.locator('main b').first().waitFor({ timeout: CALLED_AGAIN_MS })
  await app.close()
})

it('plays a story with scenes of another version to its end', async () => {
  const app = await openApp(ASIDE)
  const { page } = app
  await changeScenes(page, ([first = { at: 0 }]) => [
    { ...first, at: 0, game: 'juggle', spots: undefined },
    { ...first, at: 1, spots: first.spots?.map((spot) => ({ ...spot, line: undefined })) },
    { ...first, at: 2, spots: first.spots?.map((spot) => ({ ...spot, line: 400 })) },
    { ...first, at: 3, game: 'body', parts: ['wing'], replies: [1] },
  ])
  await openToy(page, app.url)
  await next(page).click()
  for (const line of ['There he is', 'That’s a stone']) {
    await page.getByText(line).waitFor()
    await place(page, 0).click()
    await next(page).click()
  }
  await page.getByText('That’s the pond').waitFor()
  await tryEverything(page)
  await next(page).click()
  await page.getByText('All done').waitFor()
  expect(app.errors).toEqual([])
  await app.close()
})

it('opens a toy that was played once from the shelf without a network', async () => {
  const phone = createPhone('ios')
  const app = await openApp({ phone, ...ASIDE })
  const { page } = app
  await openToy(page, app.url)
  // Whatever the toy still loads must have arrived before the network is taken away.
  await page.waitForLoadState('networkidle')
  await leave(page)

  await app.context.setOffline(true)
  // The other story was never opened, so it leaves the shelf. Its going shows that the page has
  // noticed the lost network before the toy is chosen.
  await page.getByText('The little bus goes home').waitFor({ state: 'hidden' })
  await page.getByText('Good night, Tock!').click()
  await startPlaying(page)
  const picture = page.locator('main:not([inert] *) img').first()
  // A broken picture is still an element, but its natural width stays 0; a greater one proves that
  // its data was there.
  await expect
    .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBeGreaterThan(0)
  await page.locator('main b').first().waitFor()
  expect(app.errors).toEqual([])
  await app.close()
})

it('hears one line when two fingers touch two places at once', async () => {
  const phone = createPhone('ios')
  const app = await openApp({ phone, ...ASIDE })
  const { page } = app
  await openToy(page, app.url)
  await page.getByText('Where is he?').waitFor()
  // For a moment a scene takes no touches.
  await place(page, 0).click({ trial: true })
  // The trial click above only waits until the place can be touched. Both middles are measured
  // before the first touch, since it may change the scene.
  const touches = await Promise.all([0, 1].map((index) => middleOf(page, index)))
  // One event of the browser's own protocol puts both fingers down together; two clicks would
  // follow each other. The empty list lifts both.
  const fingers = await app.context.newCDPSession(page)
  await fingers.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: touches })
  await fingers.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await page.locator('main b').first().waitFor()
  // The marked word has to come and go. If a second line had been taken up as well, the player
  // would still be reading.
  await page.locator('main b').first().waitFor({ state: 'detached' })
  expect(phone.isReading()).toBe(false)
  await next(page).waitFor()
  await app.close()
})

async function middleOf(page: Page, index: number) {
  const box = await place(page, index).boundingBox()
  if (!box) throw new Error('Nothing to touch')
  // A box at 100 that is 40 wide is touched at 120. The index serves as id, which keeps the two
  // fingers apart.
  return { x: box.x + box.width / 2, y: box.y + box.height / 2, id: index }
}

// The number is how many scenes the story has, and so how often Next is pressed. Tests that run
// side by side need the `expect` of their own context.
it.concurrent.for([
  ['Good night, Tock!', 8],
  ['The little bus goes home', 7],
  ['Tock’s toys go to bed', 7],
] as const)('passes every game of “%s” without a finger', async ([title, scenes], { expect }) => {
  const app = await openApp(ASIDE)
  const { page } = app
  // A voice that can't be had keeps nobody waiting for long.
  app.service.faults.set({ kind: 'drop', path: '/stories/audio' })
  await openToy(page, app.url, title)
  for (let scene = 0; scene < scenes; scene += 1) {
    await tryEverything(page)
    await next(page).press('Enter')
  }
  await page.getByText('All done').waitFor()
  expect(app.errors).toEqual([])
  await app.close()
})

/** Presses whatever there is, and puts what was taken into every place, until the way on opens. */
async function tryEverything(page: Page) {
  // Running out of time is no failure here; it means that the way on is still shut and everything
  // is pressed again.
  const isOpen = () =>
    next(page)
      .waitFor({ timeout: ANSWER_MS })
      .then(() => true)
      .catch(() => false)
  // Presses at least once, even if Next is there already. Only the time limit of the test ends a
  // scene that never opens.
  do await page.evaluate(pressEverything)
  while (!(await isOpen()))
}

/** Runs in the page; a click like this is what a keyboard brings. */
async function pressEverything() {
  // Looked up anew for each press, since a press may add, remove or disable buttons. Next is left
  // out because it would leave the scene too early.
  const things = () =>
    [...document.querySelectorAll<HTMLButtonElement>('main:not([inert] *) button:enabled')].filter(
      ({ ariaLabel, textContent }) => ariaLabel !== 'Again' && textContent !== 'Next',
    )
  const press = async (index: number) => {
    // The list may have become shorter since it was counted; an index beyond its end presses
    // nothing.
    things()[index]?.click()
    await new Promise(requestAnimationFrame)
  }
  const { length } = things()
  // A single thing is a drum, or wants as many strokes.
  if (length === 1) for (let stroke = 0; stroke < 4; stroke += 1) await press(0)
  // Tries each ordered pair: three things make 6 pairs and 12 presses. Which is the thing and
  // which the place needn't be known.
  for (let thing = 0; thing < length; thing += 1) {
    for (let place = 0; place < length; place += 1) {
      if (place === thing) continue
      await press(thing)
      await press(place)
    }
  }
}
