/*
 * Mounts the shell's hooks in small components and plays the service by hand. Every fetch is held
 * in a list until a test answers it, so a test decides which reply comes late, fails or crosses a
 * change of child or account. The first tests cover the library, the next ones the family's lists,
 * marks and cast, and the last ones orders, returns and store reviews. Requests that nobody
 * answers simply stay pending, and the list starts empty for each test.
 */
import { render } from 'preact'
import { useState } from 'preact/hooks'
import { act } from 'preact/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { settled } from '../../../../tests/settled'
import { AuthProvider, useAuth } from '../../../core/session/profile'
import { setToken } from '../../../core/session/token'
import { changeMember, takeMember } from '../content/castChanges'
import { openForm } from '../order/draft'
import { noteOrder, useIsOrdered } from '../order/note'
import { builtInStyleList } from '../order/styleList'
import type { ReviewKind } from '../support/usage'
import { useFamily } from './family'
import { useLibrary } from './library'
import { useMaking } from './making'
import { useReturn } from './return'
import { useReviewAfterStory } from './reviews'
import { useStories } from './stories'

/** The service answers when the test says so. */
let answers: { path: string; send: (body: unknown, status?: number) => void }[] = []
let root: HTMLElement

/**
 * Waits until a request containing the path is out, then answers the first such one. The match is
 * by substring, so '/stories' would also fit '/stories/cast'; that is why the tests answer cast
 * and marks before the plain '/stories'.
 */
async function answer(path: string, body: unknown, status = 200) {
  await expect.poll(() => answers.map((one) => one.path).join()).toContain(path)
  const at = answers.findIndex((one) => one.path.includes(path))
  answers.splice(at, 1)[0]?.send(body, status)
  await settled()
}

beforeEach(() => {
  localStorage.clear()
  answers = []
  root = document.body.appendChild(document.createElement('div'))
  // The promise settles only through send, so no reply comes before the test wants it.
  vi.stubGlobal(
    'fetch',
    (url: string) =>
      new Promise((done) => {
        const { pathname, search } = new URL(url, location.href)
        const send = (body: unknown, status = 200) => done(Response.json(body, { status }))
        answers.push({ path: pathname + search, send })
      }),
  )
})

afterEach(() => {
  // Unmounts first, so that the hooks clean up while the stubs are still in place.
  render(null, root)
  root.remove()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

const ignore = () => {}
const storyIn = (title: string) => ({
  stories: [{ id: title, title, minutes: 4, age: 4 }],
})

it('never shows one child the stories of another, however late they come', async () => {
  let pick = (_: string) => {}
  function Shelf() {
    const [who, setWho] = useState<string | null>('mira')
    pick = setWho
    const { library } = useLibrary({ years: 4, who, lang: 'en' }, '', ignore)
    return <p>{library?.stories.map(({ title }) => title)}</p>
  }
  // The kept copy is found by language, years and child, so it must match what Shelf passes for
  // Lev.
  localStorage.setItem('stories.c.lib.en.4.lev', JSON.stringify(storyIn('kept for Lev')))
  render(<Shelf />, root)
  await expect.poll(() => answers.length).toBeGreaterThan(0)
  pick('lev')
  await expect.poll(() => root.textContent).toBe('kept for Lev')
  await answer('who=lev', storyIn('new for Lev'))
  await expect.poll(() => root.textContent).toBe('new for Lev')
  // Mira's request went out first and is answered last; its reply must not replace Lev's stories.
  await answer('who=mira', storyIn('for Mira'))
  expect(root.textContent).toBe('new for Lev')
})

it('asks for the stories of the child that is there by now', async () => {
  let pick = (_: string) => {}
  let reloadOfFirst = (_?: boolean) => Promise.resolve()
  function Shelf() {
    const [who, setWho] = useState('mira')
    pick = setWho
    const { library, reloadLibrary } = useLibrary({ years: 4, who, lang: 'en' }, '', ignore)
    // Holds on to the function from Mira's render, as a caller with an old closure would.
    if (who === 'mira') reloadOfFirst = reloadLibrary
    return <p>{library?.stories.map(({ title }) => title)}</p>
  }
  render(<Shelf />, root)
  await answer('who=mira', storyIn('for Mira'))
  pick('lev')
  // Lev's own request is out before the old function is called, so the two can be told apart by
  // count.
  await expect.poll(() => answers.length).toBe(1)
  void reloadOfFirst(false)
  await answer('who=lev', storyIn('for Lev'))
  // Both pending requests name Lev, the second one although it was made through Mira's function.
  // An empty list at the end proves that nothing was asked for Mira again.
  await answer('who=lev', storyIn('new for Lev'))
  expect([root.textContent, answers]).toEqual(['new for Lev', []])
})

it('says that nothing could be loaded, also when nobody asked for it', async () => {
  const failed = vi.fn()
  let reload = (_?: boolean) => Promise.resolve()
  function Shelf() {
    const shelf = useLibrary({ years: 4, who: null, lang: 'en' }, '', failed)
    reload = shelf.reloadLibrary
    return <p>{shelf.library?.stories.map(({ title }) => title)}</p>
  }
  render(<Shelf />, root)
  await answer('/stories/library', {}, 400)
  await expect.poll(() => failed).toHaveBeenCalledTimes(1)
  void reload(false)
  await answer('/stories/library', {}, 400)
  await expect.poll(() => failed).toHaveBeenCalledTimes(2)
  void reload(false)
  await answer('/stories/library', storyIn('The owl'))
  void reload(false)
  await answer('/stories/library', {}, 400)
  // With a library on the screen a failed reload is silent: the owl stays and the count stays at
  // 2.
  expect([root.textContent, failed.mock.calls.length]).toEqual(['The owl', 2])
})

it('does not bring the stories of an account back after its sign-out', async () => {
  let family: ReturnType<typeof useFamily> | undefined
  function Family() {
    family = useFamily()
    return <p>{family.own.map(({ title }) => title)}</p>
  }
  setToken('token')
  render(
    <AuthProvider>
      <Family />
    </AuthProvider>,
    root,
  )
  const slow = family?.reloadAll()
  // The lists must be under way before the sign-out, or there would be no late replies to drop.
  await expect.poll(() => answers.length).toBeGreaterThan(2)
  setToken(null)
  // Nothing has been answered yet, so a load without a token has to finish without the service.
  await family?.reloadAll()
  await answer('/stories/cast', [])
  await answer('/stories/marks', [])
  await answer('/stories', [{ id: 'own', title: 'Our own story', mine: true }])
  await slow
  // The own story arrived after the sign-out and is dropped, yet the family counts as loaded, with
  // empty lists.
  expect([root.textContent, family?.cast, family?.isLoaded]).toEqual(['', [], true])
})

const Mira = { id: 'mira', kind: 'hero', role: 'girl', name: 'Mira' } as const

it('knows nobody of a family that has just signed in, until its own lists have come', async () => {
  let family: ReturnType<typeof useFamily> | undefined
  function Family() {
    family = useFamily()
    return null
  }
  render(
    <AuthProvider>
      <Family />
    </AuthProvider>,
    root,
  )
  // Does not wait for reloadAll itself, since that depends on the answers given below it.
  async function load(cast: unknown, status = 200) {
    void family?.reloadAll()
    await answer('/stories/marks', [])
    await answer('/stories/cast', cast, status)
    await answer('/stories', [{ id: 'own', title: 'Our own story', mine: true }])
  }
  setToken('first')
  await load([Mira])
  await answer('/stories/drawings', [])
  expect(family).toMatchObject({ cast: [Mira], own: [{ id: 'own' }], isCastKnown: true })

  setToken('second')
  await settled()
  // The first family's lists go as soon as the token changes, before anything is asked for the
  // second.
  expect(family).toMatchObject({ cast: [], own: [], isCastKnown: false })
  await load({ error: 'Not now' }, 429)
  // The stories did arrive, but with the cast refused none of the load is shown.
  expect(family).toMatchObject({ cast: [], own: [], isCastKnown: false, failed: true })
  takeMember({ ...Mira, id: 'lev' })
  // While the cast is unknown a new member is not stored, or Lev alone would pass for the whole
  // family at the next start. The first family's kept cast is gone too.
  expect(localStorage.getItem('stories.c.cast')).toBeNull()
})

it('knows its heroes before the service answers, and keeps what was made and liked since it was asked', async () => {
  let stories: ReturnType<typeof useStories> | undefined
  function Stories() {
    stories = useStories()
    return null
  }
  localStorage.setItem('stories.c.cast', JSON.stringify([Mira]))
  setToken('token')
  render(
    <AuthProvider>
      <Stories />
    </AuthProvider>,
    root,
  )
  // No request has been answered at this point, so Mira can only come from the kept cast.
  expect(stories?.family).toMatchObject({ cast: [Mira], isCastKnown: true })
  await answer('/stories/library', { ...storyIn('owl'), aliases: { 'owl-old': 'owl' } })

  const load = stories?.family.reloadAll()
  await expect.poll(() => answers.map(({ path }) => path).join()).toContain('/stories/marks')
  // From here on the lists are already requested but not answered: what changes now is newer than
  // the replies, which know neither Lev, the portrait nor the liked fox.
  const lev = { ...Mira, id: 'lev', name: 'Lev' }
  takeMember(lev)
  changeMember('mira', { portrait: 'new' })
  const liked = stories?.updateMark('fox', { fav: true })
  await answer('/fox/mark', {})
  await liked
  await answer('/stories/cast', [Mira])
  await answer('/stories/marks', [{ storyId: 'owl-old', fav: true }])
  await answer('/stories', [])
  await answer('/stories/drawings', [])
  await load
  // The reply brought only the old Mira; the new portrait and Lev are laid over it, on the screen
  // and in storage alike.
  const cast = [{ ...Mira, portrait: 'new' }, lev]
  expect(stories?.family.cast).toEqual(cast)
  expect(JSON.parse(localStorage.getItem('stories.c.cast') ?? '')).toEqual(cast)
  expect(stories?.family.marks.map(({ storyId }) => storyId)).toEqual(['fox', 'owl-old'])

  // The service once knew the owl by another name.
  const disliked = stories?.updateMark('owl', { fav: false })
  // The like came under the old name, so the change is sent for both names. Clearing 'owl' alone
  // would leave 'owl-old' liked.
  await answer('/owl-old/mark', {})
  await answer('/owl/mark', {})
  await disliked
  await expect
    .poll(() => stories?.family.marks.filter(({ fav }) => fav))
    .toEqual([{ storyId: 'fox', fav: true }])
})

it('finds the story that was ordered before the app was closed', async () => {
  // Only intervals are faked, because polling and settling in the test still need real timeouts.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const found = vi.fn()
  function Behind() {
    useMaking([], false, found)
    return <p>{useIsOrdered() ? 'ordered' : 'here'}</p>
  }
  setToken('token')
  // The first argument lists the stories there were when the order was made, so 'old' cannot pass
  // for the ordered one.
  noteOrder([{ id: 'old' }], openForm({ people: [] }, builtInStyleList(), ['en']).form)
  render(<Behind />, root)
  await settled()
  const story = { id: 'new', createdAt: new Date().toISOString() }
  // The first reply holds just the old story, so the order still stands when the second round
  // begins. The second brings 'new', which ends it.
  for (const own of [[{ ...story, id: 'old' }], [story]]) {
    expect(root.textContent).toBe('ordered')
    vi.advanceTimersByTime(6_000)
    await answer('/stories', own)
    expect(found.mock.lastCall?.[0]).toMatchObject(own)
  }
  expect(root.textContent).toBe('here')
})

it('leaves the pictures of a family that never signed in where they are', async () => {
  const Waiting = () => <p>{useAuth().loading && 'loading'}</p>
  await caches.open('covers')
  render(
    <AuthProvider>
      <Waiting />
    </AuthProvider>,
    root,
  )
  // A refusal without any session is no sign-out, so the cached covers must survive it.
  await answer('/me', { error: 'Sign in' }, 401)
  await expect.poll(() => root.textContent).toBe('')
  expect(await caches.has('covers')).toBe(true)
})

it('loads again on a new day, or five minutes after it last did', async () => {
  // Only Date is faked; the hook compares clock readings and sets no timer.
  vi.useFakeTimers({ now: new Date(2026, 2, 9, 23, 50), toFake: ['Date'] })
  const reload = vi.fn()
  function Page() {
    useReturn(reload)
    return null
  }
  render(<Page />, root)
  const returnAt = (hour: number, minute: number, day = 9) => {
    vi.setSystemTime(new Date(2026, 2, day, hour, minute))
    document.dispatchEvent(new Event('visibilitychange'))
    return reload.mock.calls.length
  }
  await settled()
  // Loaded at 23:50: after 4 minutes nothing happens, after 6 it loads. 23:59 is 3 minutes after
  // that load, so it is skipped, while 0:00 is only 4 minutes after it but on a new day, so it
  // loads.
  expect([returnAt(23, 54), returnAt(23, 56), returnAt(23, 59), returnAt(0, 0, 10)]).toEqual([0, 1, 1, 2])
})

it('asks for a review once a story was heard and closed, unless something else opens at once', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const ask = vi.fn(async () => {})
  const kinds: ReviewKind[] = []
  function Page({ overlay }: { overlay?: 'player' | 'settings' }) {
    useReviewAfterStory(overlay, () => kinds.pop(), ask)
    return null
  }
  // act runs the effects before it returns, so the timer is already set when the clock is moved
  // on.
  const show = (overlay?: 'player' | 'settings') => act(() => render(<Page overlay={overlay} />, root))
  const hearStory = () => {
    show('player')
    // The kind appears while the player is open; it is taken only when the overlay changes to
    // something else.
    kinds.push('own')
    show()
    // Stops 100 ms short of the 600 ms wait, so the question is still pending when the helper
    // returns.
    vi.advanceTimersByTime(500)
  }
  hearStory()
  // Opening the settings clears the pending timer. The kind was already taken, so this story is
  // not asked about later.
  show('settings')
  vi.advanceTimersByTime(1_000)
  expect(ask).not.toHaveBeenCalled()
  hearStory()
  vi.advanceTimersByTime(100)
  expect(ask).toHaveBeenCalledExactlyOnceWith('own')
})
