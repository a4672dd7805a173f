/*
 * Opens and closes overlays and nested sheets on the browser's real history, and checks that the
 * screen and the current entry still agree. `Shell` hands out its controls through `overlay` and
 * every `Nested` through `sheets`, both renewed at each render. Steps through the history land
 * later than the call that asks for them, so tests settle before they compare, or leave that out
 * on purpose to let actions collide.
 */
import { type ComponentChildren, render } from 'preact'
import { useState } from 'preact/hooks'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settled } from '../../tests/settled'
import { type OverlayState, stepBack, useNestedBack } from './back'
import { useOverlay } from './overlay'

/**
 * Taken before the clock is faked, so that `soon` really waits.
 */
const { setTimeout: after } = globalThis
const soon = (ms: number) => new Promise((done) => after(done, ms))
const state = (): OverlayState | null => history.state
/**
 * The overlay comes first and the sheets follow in the order in which `Shell` holds them, not in
 * the order of opening.
 */
const texts = () => [...document.querySelectorAll('[data-open]')].map((element) => element.textContent)

let root: HTMLElement
type Screen = { overlay: string; story?: string }
let overlay: ReturnType<typeof useOverlay<Screen>>
/** What each sheet offers: to open, to be hidden by the app, and to go back. */
const sheets: Record<string, { show: (open: boolean) => void; back: () => void }> = {}

function Shell({ children }: { children?: ComponentChildren }) {
  overlay = useOverlay<Screen>()
  return (
    <>
      {overlay.current && <b data-open>{overlay.current.story ?? overlay.current.overlay}</b>}
      {children}
    </>
  )
}

function Nested({ name, isLocked }: { name: string; isLocked?: boolean }) {
  const [isOpen, show] = useState(false)
  // A locked sheet answers the request to close by staying open, as an owner may that refuses to
  // let go.
  const back = useNestedBack(isOpen, () => show(Boolean(isLocked)))
  sheets[name] = { show, back }
  return isOpen ? <i data-open>{name}</i> : null
}

const sheet = (name: string) => sheets[name] ?? expect.fail(`no sheet ${name}`)

/** Opens a screen, and answers how to close it. */
function openScreen(screen: Screen) {
  overlay.open(screen)
  // Bound to the screen it opened, however late it is called; `closeOpen` instead closes whatever
  // is current at that moment.
  return () => overlay.close(screen)
}
const closeOpen = () => overlay.close(overlay.current ?? expect.fail('nothing is open'))

beforeEach(async () => {
  // A step back may take its time here; the app would give it up after a second.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // Gives each test a bottom entry with no state, so that steps back end inside this page. It also
  // cuts off what earlier tests left ahead.
  history.pushState(null, '')
  root = document.body.appendChild(document.createElement('div'))
  render(
    <Shell>
      <Nested name="one" />
      <Nested name="two" />
      <Nested name="lock" isLocked />
    </Shell>,
    root,
  )
  await settled()
})

afterEach(async () => {
  render(null, root)
  root.remove()
  // Steps that unmounting set off must land before the next test adds its entry.
  await settled()
  vi.useRealTimers()
})

async function openSheets(...names: string[]) {
  for (const name of names) {
    // Waits after each one, so that every sheet has its entry before the next is opened.
    sheet(name).show(true)
    await settled()
  }
}

test('the system’s back gesture closes what is on top, one thing at a time', async () => {
  overlay.open({ overlay: 'player' })
  await openSheets('one', 'two')
  expect(texts()).toEqual(['player', 'one', 'two'])
  for (const left of [['player', 'one'], ['player'], []]) {
    history.back()
    await settled()
    expect(texts()).toEqual(left)
  }
  // Three steps for three things: the test is back on its bottom entry.
  expect(state()).toBeNull()
})

test('the lower of two sheets takes the upper one with it, however often it is pressed', async () => {
  overlay.open({ overlay: 'card' })
  await openSheets('one', 'two')
  sheet('one').back()
  // Both presses fall in one turn. Counted twice, they would take the card along with the sheets.
  sheet('one').back()
  await settled()
  expect(texts()).toEqual(['card'])
  // Depth 1 is the overlay alone; each sheet in it had added one.
  expect(state()).toMatchObject({ overlay: 'card', depth: 1 })
})

test('an overlay closes with everything that opened in it', async () => {
  const close = openScreen({ overlay: 'card' })
  await openSheets('one', 'two')
  close()
  // The repeated close must not step back past the bottom entry.
  close()
  await settled()
  expect(texts()).toEqual([])
  expect(state()).toBeNull()

  overlay.open({ overlay: 'card' })
  overlay.open({ overlay: 'order' })
  await settled()
  // Closes both overlays in one go, where `close` is asked for a single one.
  overlay.home()
  await settled()
  expect([texts(), state()]).toEqual([[], null])
})

test('what a screen closes late, when its work is done, is itself and nothing else', async () => {
  const closeCard = openScreen({ overlay: 'card' })
  await openSheets('one')
  // Kept from this opening, although the sheet is soon opened again under the same name.
  const closeSheet = sheet('one').back
  // Leaves the sheet and the card behind in one jump, without their closers being called.
  history.go(-2)
  await settled()
  const closeStory = openScreen({ overlay: 'player', story: 'owl' })
  await openSheets('one')
  // These two closers belong to openings that are over. Neither the new player nor the new sheet
  // may react, though the sheet has the same name.
  closeCard()
  closeSheet()
  await settled()
  expect(texts()).toEqual(['owl', 'one'])

  // A story that goes on to the next one stays in its entry.
  overlay.open({ overlay: 'player', story: 'fox' })
  // The entry now tells of the fox, so the closer of the owl has nothing left to close.
  closeStory()
  await settled()
  expect(texts()).toEqual(['fox', 'one'])
  sheet('one').back()
  await settled()

  // One that lies below another is stepped over on the way back.
  const closeWorld = openScreen({ overlay: 'realm' })
  const closeOrder = openScreen({ overlay: 'order' })
  // Nothing changes on screen yet, since the order lies on top. Closing that one must then lead
  // past the realm to the fox.
  closeWorld()
  await settled()
  expect(texts()).toEqual(['order'])
  closeOrder()
  await settled()
  expect(texts()).toEqual(['fox'])
  closeOpen()
  await settled()
  expect([texts(), state()]).toEqual([[], null])
})

test('an overlay takes the place of another and of the sheets in it', async () => {
  overlay.open({ overlay: 'order' })
  await openSheets('one')
  overlay.swap({ overlay: 'player' })
  await settled()
  expect(texts()).toEqual(['player'])
  // Compares the whole state, so a trace of the sheet that was open in the order would fail here.
  expect(state()).toEqual({ overlay: 'player', opening: expect.any(String), depth: 1 })
})

test('every step back leads to what was open there, and none leads nowhere', async () => {
  overlay.open({ overlay: 'player', story: 'owl' })
  overlay.open({ overlay: 'realm' })
  overlay.open({ overlay: 'player', story: 'fox' })
  // A player opened from a player stays at depth 3, so the first fox gets no step of its own.
  overlay.open({ overlay: 'player', story: 'the fox again' })
  overlay.open({ overlay: 'order' })
  await openSheets('one')
  // Takes the place of the order at depth 4 and drops the sheet at 5. Below it remain the fox
  // again, the realm and the owl.
  overlay.swap({ overlay: 'player', story: 'our fox' })
  await settled()
  const seen = [texts()]
  for (let press = 0; press < 4; press += 1) {
    closeOpen()
    // Asks for the same overlay a second time before the first step has landed; each round may
    // still go down by only one.
    closeOpen()
    await settled()
    seen.push(texts())
  }
  expect(seen).toEqual([['our fox'], ['the fox again'], ['realm'], ['owl'], []])
  // The owl's entry still lies ahead of the bottom one, and stepping onto it has to open the owl
  // again.
  history.forward()
  await settled()
  expect(texts()).toEqual(['owl'])
  closeOpen()
  await settled()
})

test('a sheet that the app hides leaves no entry, or leaves it to the next sheet', async () => {
  const before = history.length
  await openSheets('one')
  const whileOpen = history.length
  sheet('one').show(false)
  // In the same turn as the hiding, so the second sheet can take over the entry instead of adding
  // one.
  sheet('two').show(true)
  await settled()
  expect(texts()).toEqual(['two'])
  expect([history.length, state()?.depth]).toEqual([whileOpen, 1])
  sheet('two').show(false)
  await settled()
  expect(state()).toBeNull()
  // Stepping back doesn't shorten the history: the entry left ahead still counts, hence the one
  // extra.
  expect(history.length).toBeLessThanOrEqual(before + 1)
})

test('a sheet whose owner stays open holds through any number of back presses', async () => {
  overlay.open({ overlay: 'player' })
  await openSheets('lock')
  for (let press = 0; press < 5; press += 1) {
    history.back()
    await settled()
  }
  // Three steps asked for in one turn, where the presses above were each settled.
  for (let press = 0; press < 3; press += 1) stepBack()
  await settled()
  expect(texts()).toEqual(['player', 'lock'])
  // One for the player and one for the sheet; neither was lost or added twice.
  expect(state()?.depth).toBe(2)
})

test('ten hasty taps and backs leave the history as it was', async () => {
  for (let tap = 0; tap < 10; tap += 1) {
    const close = openScreen({ overlay: tap % 2 ? 'player' : 'card' })
    sheet('one').show(true)
    // The waits run through 0 to 2 ms here and 0 to 3 ms below, so the closes meet the history's
    // own steps at changing moments.
    await soon(tap % 3)
    sheet('one').back()
    close()
    await soon(tap % 4)
  }
  await settled()
  expect(texts()).toEqual([])
  expect(state()).toBeNull()
})

test('an overlay that was asked for twice closes, though the one between them still leaves', async () => {
  const landed = () => new Promise((done) => addEventListener('popstate', done, { once: true }))
  // Each one is closed in the same turn that opens it, so their steps back are still to come when
  // the last player opens.
  for (const name of ['card', 'player', 'card']) openScreen({ overlay: name })()
  const close = openScreen({ overlay: 'player' })
  // Waits for two landings rather than for quiet, so that `close` falls in the middle of the
  // steps.
  await landed()
  await landed()
  close()
  await settled()
  expect([texts(), state()]).toEqual([[], null])
})

test('after the page was loaded again, steps back and forth pass over what was open before', async () => {
  // Removes the running shell, so that the next one starts on entries it did not make, as after a
  // reload.
  render(null, root)
  // These entries carry an `opening` that the new shell never gave out, so it must not show them.
  history.pushState({ overlay: 'player', opening: 'before', depth: 1 }, '')
  history.pushState({ overlay: 'player', opening: 'before', nested: 'guide', depth: 2 }, '')
  render(<Shell />, root)
  await settled()
  expect([texts(), state()]).toEqual([[], null])
  openScreen({ overlay: 'card' })()
  await settled()
  // Goes one way and then the other; both times the steps must end on an entry without a state and
  // with nothing shown.
  history.back()
  await settled()
  expect([texts(), state()]).toEqual([[], null])
  history.forward()
  await settled()
  expect([texts(), state()]).toEqual([[], null])
})
