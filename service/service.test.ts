/*
 * Plays the app against the service and checks what comes back, mostly by handing requests
 * straight to `service.respond` without a network. `signIn` makes a phone with its own account,
 * and tests with two phones give both the same service so that they share its data. Work in the
 * making is followed by asking again, so the number and order of requests matter. Where time
 * counts, the test passes in a clock of its own. The faults, the developers and the family app are
 * worked through the service object, and one test opens a real connection.
 */
import { expect, test } from 'vitest'
import en from '../i18n/en.ts'
import ru from '../i18n/ru.ts'
import type { FeedbackMessage } from '../shared/chat/records.ts'
import type {
  AudioTrack,
  CastMember,
  ColoringPage,
  OwnStory,
  ShareVideoJob,
  Story,
  StoryLibrary,
} from '../shared/stories/records.ts'
import { identityToken } from './identities.ts'
import { listen } from './mount.ts'
import { createService } from './service.ts'

/** A phone with an account of its own. */
async function signIn(service = createService()) {
  // One id for all calls of this phone. Calling `signIn` twice on one service therefore gives two
  // separate phones.
  const install = crypto.randomUUID()
  // Later headers win over the install id. A missing body becomes `null`, since a GET request must
  // not have one.
  const call = async (method: string, path: string, body?: unknown, headers = {}) =>
    service.respond(
      new Request(`http://fenwyn.test/api${path}`, {
        method,
        headers: { 'X-Install': install, ...headers },
        body: body === undefined ? null : JSON.stringify(body),
      }),
    )
  // There is no token yet, so this goes through `call`; `send` adds the token from here on.
  const { token } = await (await call('POST', '/auth/device')).json()
  const send = (method: string, path: string, body?: unknown) =>
    call(method, path, body, { Authorization: `Bearer ${token}` })
  // Does not look at the status, so a refusal comes back as its body. Tests use that to check a
  // refusal's `code` or `message`.
  const ask = async <Answer>(method: string, path: string, body?: unknown): Promise<Answer> =>
    (await send(method, path, body)).json()
  /** What a call is answered: the status of a refusal, or the data. */
  const outcome = async (path: string, body?: unknown, bearer = token) => {
    // Another `bearer` lets the same phone speak with a token that it got from a later sign-in.
    const answer = await call('POST', path, body, { Authorization: `Bearer ${bearer}` })
    if (!answer.ok) return answer.status
    // A 204 has no body, and reading it as JSON would throw, so it is told apart by a word.
    return answer.status === 204 ? 'done' : answer.json()
  }
  return { service, token, send, ask, outcome }
}

/**
 * Has no heroes and no wish, so an account can order it without adding anybody to its cast first.
 * Tests spread it and add what they need.
 */
const ORDER = { age: 4, minutes: 5, heroes: [], mode: 'roles', reader: 'narrator-f', lang: 'en' }

test('a story that a family orders gets its voice, its cover and its pictures one after another', async () => {
  const { ask } = await signIn()
  const hero = await ask<CastMember>('POST', '/stories/cast', { kind: 'hero', name: 'Mira', role: 'girl' })
  const order = { ...ORDER, heroes: [hero.id], wish: 'A whale in the bath.' }
  const ordered = await ask<OwnStory>('POST', '/stories', order)
  expect(ordered).toMatchObject({ drawing: true, planned: 3, scenes: [], audio: [{ status: 'queued' }] })
  expect(ordered.title).toContain('Mira')
  expect(ordered.segments.map(({ text }) => text).join()).toContain('A whale in the bath')

  const steps: string[] = []
  // Each turn is one request without a pause, and the answer that ends the drawing is noted as
  // well before the loop stops. A change in how many requests a step takes shows up in the list
  // below.
  for (let story = ordered; story.drawing; ) {
    story = await ask<OwnStory>('GET', `/stories/${ordered.id}`)
    steps.push(`${story.audio?.[0]?.status} ${story.art ? 'cover' : '-'} ${story.scenes?.length}`)
  }
  // The last two rows look the same but differ in `drawing`: the third of the 3 planned scenes
  // arrives while it is still on, and the next answer turns it off.
  expect(steps).toEqual([
    'queued - 0',
    'ready - 0',
    'ready cover 0',
    'ready cover 1',
    'ready cover 2',
    'ready cover 3',
    'ready cover 3',
  ])
})

test('what a family must not or cannot have is refused with the code that the app explains', async () => {
  // Making takes a while here, so that the first order is still under way when the second comes
  // in.
  const { service, ask } = await signIn(createService({ makingMs: 20 }))
  // Both are sent before either is awaited. One after the other, the second would no longer find
  // the family busy.
  const [first, second] = await Promise.all([
    ask<OwnStory>('POST', '/stories', ORDER),
    ask('POST', '/stories', ORDER),
  ])
  expect(first.title).toBeTruthy()
  expect(second).toMatchObject({ code: 'stories.busy' })
  // By now the first order is finished, so this one is refused for its wish and not for being too
  // early.
  expect(await ask('POST', '/stories', { ...ORDER, wish: 'a zombie' })).toMatchObject({
    code: 'stories.guard',
    reason: 'scary',
  })
  // Set only now and for one time, so that it spoils the track ordered next and leaves the stories
  // above alone.
  service.faults.set({ kind: 'spoil', times: 1 })
  const track = await ask<AudioTrack>('POST', '/stories/mitten-en/audio', {
    mode: 'roles',
    reader: 'mom',
    parts: {},
  })
  // The first look moves the track on, and the second reads how it ended. Apart from the status,
  // the track must still be as it was ordered.
  await ask('GET', '/stories/mitten-en')
  const { audio } = await ask<Story>('GET', '/stories/mitten-en')
  expect(audio).toEqual([{ ...track, status: 'failed' }])
})

test('the story of the day is one that the children like, if it fits their age', async () => {
  const { ask } = await signIn()
  // Gives each story of the day with the topics it was chosen for, so a second story of the day
  // would fail the comparison too.
  const tonight = async (age: number) => {
    const { stories } = await ask<StoryLibrary>('GET', `/stories/library?lang=en&age=${age}`)
    return stories.filter(({ ofDay }) => ofDay).map(({ id, why }) => [id, why?.topics])
  }
  // Nobody is in the cast yet, so there are no likes to go by and no topics to name.
  expect(await tonight(5)).toEqual([['hedgehog-en', undefined]])
  // The role matters: with no `who` in the request, only the likes of girls and boys count.
  const mira = { kind: 'hero', name: 'Mira', role: 'girl', likes: ['space', 'jobs'] }
  await ask('POST', '/stories/cast', mira)
  expect(await tonight(5)).toEqual([['blinks-en', ['space', 'jobs']]])
  // The likes are the same as above and only the age differs, so the story they led to gives way
  // again.
  expect(await tonight(2)).toEqual([['hedgehog-en', undefined]])
})

test('every picture is there in the sizes that it is marked with, and only those are marked', async () => {
  const { ask, send } = await signIn()
  const { stories } = await ask<StoryLibrary>('GET', '/stories/library?lang=en')
  const { scenes = [] } = await ask<Story>('GET', '/stories/tram-1-en')
  const statusOf = async (path: string) => (await send('GET', `/stories/art/${path}`)).status
  // Scenes are never marked as wide, so `false` is filled in for them and a wide file for a scene
  // must be absent. Each picture is asked for in both sizes, which catches a missing mark as well
  // as a missing file.
  for (const { art, imgHd, imgWide } of [
    ...stories,
    ...scenes.map((scene) => ({ ...scene, imgWide: false })),
  ])
    expect([await statusOf(`${art}?hd=1`), await statusOf(`${art}?wide=1`)], art).toEqual([
      imgHd ? 200 : 404,
      imgWide ? 200 : 404,
    ])
  // The loop would also pass if no picture had any mark or large file, so one story is known to
  // have them all.
  expect(stories[0]).toMatchObject({ imgHd: true, imgWide: true, animHd: true })
})

test('every film that a story tells of is there', async () => {
  const { ask, send } = await signIn()
  for (const id of ['hedgehog-en', 'hedgehog-ru', 'tock-en']) {
    const { art, anim, scenes = [] } = await ask<Story>('GET', `/stories/${id}`)
    // Collects the moving scenes and the films of their spots. A spot without a film back asks for
    // its one film twice, which does no harm.
    const films = scenes.flatMap((scene) => [
      ...(scene.anim ? [`${scene.art}?anim=1`] : []),
      ...(scene.spots ?? []).flatMap((spot) =>
        'film' in spot ? [spot.film, spot.back ?? spot.film].map((film) => `${scene.art}?spot=${film}`) : [],
      ),
    ])
    // An empty list would let the loop below pass without checking anything.
    expect(films.length).toBeGreaterThan(0)
    for (const film of anim ? [`${art}?anim=1`, ...films] : films)
      expect((await send('GET', `/stories/art/${film}`)).status, film).toBe(200)
  }
})

test('every story of the library can be listened to, with a time for each word', async () => {
  const { ask, send } = await signIn()
  const casting = { mode: 'narrator', reader: 'narrator-f', parts: {} }
  for (const id of ['hedgehog-en', 'mitten-ru']) {
    const { id: trackId } = await ask<AudioTrack>('POST', `/stories/${id}/audio`, casting)
    // Asked twice on purpose: the first request moves the new track on, and the second has it
    // ready.
    await ask('GET', `/stories/${id}`)
    const { audio = [], segments } = await ask<Story>('GET', `/stories/${id}`)
    const track = audio.find((each) => each.id === trackId)
    expect(track?.status).toBe('ready')
    // Words are runs without spaces, so "Good night, Mira" needs 3 times. The counts are compared
    // segment by segment, and a word too many in one cannot hide a word missing in another.
    expect(track?.words?.map((times) => times.length)).toEqual(
      segments.map(({ text }) => text.match(/\S+/g)?.length),
    )
    const sound = await send('GET', `/stories/audio/${trackId}/file`)
    expect(sound.headers.get('Content-Type')).toMatch(/^audio\//)
  }
})

test('a saved account opens on another phone with a code by mail, and takes its stories along', async () => {
  const service = createService()
  const home = await signIn(service)
  const other = await signIn(service)
  const email = 'nan@fenwyn.test'
  await home.ask<CastMember>('POST', '/stories/cast', { kind: 'hero', name: 'Mira', role: 'girl' })
  await home.send('POST', '/me/email/start', { email })
  // The service hands out the code that it would have mailed, so no mailbox is needed.
  await home.send('POST', '/me/email/confirm', { code: service.mailedCode(email) })

  await other.send('POST', '/auth/email/login', { email })
  expect(await other.ask('POST', '/auth/transfer/claim', { code: '000000' })).toHaveProperty('message')
  const code = service.mailedCode(email)
  const { token } = await other.ask<{ token: string }>('POST', '/auth/transfer/claim', { code })
  // `send` still uses the phone's first token, so this story goes to the old account and not to
  // the one just opened.
  await other.send('POST', '/stories', ORDER)
  // The account that takes the stories is the bearer, and the one that gives them up is named in
  // the body. `send` would put the old token in the header, so the request is built by hand.
  const headers = { Authorization: `Bearer ${token}` }
  const body = JSON.stringify({ token: other.token })
  await service.respond(
    new Request('http://fenwyn.test/api/stories/adopt', { method: 'POST', headers, body }),
  )
  // The home phone sees the story because the claimed token opened its own account. The account
  // that was left behind keeps none.
  expect(await home.ask('GET', '/stories')).toHaveLength(1)
  expect(await other.ask('GET', '/stories')).toEqual([])
})

test('a refusal speaks the language of the phone, as the app does', async () => {
  const { service } = await signIn()
  // Sends neither a token nor an install id, so the language can only come from the header.
  const refusalIn = async (language: string) => {
    const body = JSON.stringify({ code: '000000' })
    const headers = { 'Accept-Language': language }
    const address = 'http://fenwyn.test/api/auth/transfer/claim'
    return (await service.respond(new Request(address, { method: 'POST', headers, body }))).json()
  }
  // The region is ignored, so `ru-RU` finds the Russian text, and a language without texts gets
  // English.
  expect(await refusalIn('ru-RU,en;q=0.5')).toEqual({ message: ru['err.badCode'] })
  expect(await refusalIn('eo')).toEqual({ message: en['err.badCode'] })
})

test('a mailed code serves one purpose, for whoever asked for it, once and not for long', async () => {
  // The test moves this by hand, so minutes pass without waiting.
  let time = Date.now()
  const service = createService({ now: () => time })
  const [home, other] = [await signIn(service), await signIn(service)]
  const email = 'nan@fenwyn.test'
  const codeFor = async (phone: typeof home, path: string) => {
    await phone.send('POST', path, { email })
    return { code: service.mailedCode(email) }
  }
  const attach = await codeFor(home, '/me/email/start')
  // Wrong on two counts, the purpose and the phone. The next line has the right purpose, so there
  // only the phone is wrong.
  expect(await other.outcome('/auth/transfer/claim', attach)).toBe(400)
  expect(await other.outcome('/me/email/confirm', attach)).toBe(400)
  expect(await home.outcome('/me/email/confirm', attach)).toEqual({ loginEmail: email })
  // The code did its work a line above, so it now counts as gone.
  expect(await home.outcome('/me/email/confirm', attach)).toBe(410)
  // This code is good and belongs to this phone, but the address is already tied to the home
  // account. That is a conflict, not a bad code.
  expect(await other.outcome('/me/email/confirm', await codeFor(other, '/me/email/start'))).toBe(409)

  const login = await codeFor(other, '/auth/email/login')
  expect(await home.outcome('/auth/transfer/claim', login)).toBe(400)
  const opened = await other.outcome('/auth/transfer/claim', login)
  // A repeat shortly afterwards gets the same answer, token included, in case the first one was
  // lost on its way. Two minutes later that is over.
  expect(await other.outcome('/auth/transfer/claim', login)).toEqual(opened)
  time += 2 * 60_000
  expect(await other.outcome('/auth/transfer/claim', login)).toBe(410)
  const again = await codeFor(other, '/auth/email/login')
  const { token } = await other.outcome('/auth/transfer/claim', again)
  // Logging out ends the repeat at once: no time has passed since the claim, yet the code no
  // longer gives its token back.
  await other.outcome('/auth/logout', undefined, token)
  expect(await other.outcome('/auth/transfer/claim', again)).toBe(410)

  // Never used, so this is about the life of the code itself: after 15 minutes it is gone.
  const late = await codeFor(other, '/auth/email/login')
  time += 15 * 60_000
  expect(await other.outcome('/auth/transfer/claim', late)).toBe(410)
  const right = await codeFor(other, '/auth/email/login')
  // Five wrong tries use up the patience for this phone, and then even the right code is turned
  // away with 429.
  for (let tries = 0; tries < 5; tries++)
    expect(await other.outcome('/auth/transfer/claim', { code: 'WRONG2' })).toBe(400)
  expect(await other.outcome('/auth/transfer/claim', right)).toBe(429)
})

test('who signs in with a provider is known by it alone, and logging out ends that session only', async () => {
  const service = createService()
  const [home, other] = [await signIn(service), await signIn(service)]
  const social = { provider: 'google', idToken: identityToken('google', 'nan', 'nan@fenwyn.test') }
  // Gives the user behind a token, or the status if the token opens nothing, so both can be
  // compared in one line.
  const accountOf = async (token: string) => {
    const answer = await service.respond(
      new Request('http://fenwyn.test/api/me', { headers: { Authorization: `Bearer ${token}` } }),
    )
    return answer.ok ? (await answer.json()).user : answer.status
  }
  const mine = await accountOf(home.token)
  // The home phone had an account already. Signing in adds the provider to it, and the account
  // stays the same.
  const first = await home.outcome('/auth/social', social)
  expect(await accountOf(first.token)).toEqual({ ...mine, social: ['google'] })
  const second = await other.outcome('/auth/social', social)
  expect(await accountOf(second.token)).toMatchObject({ id: mine.id })
  // Has the same address but is somebody else at the provider, so it must not open the first
  // account.
  const namesake = { provider: 'google', idToken: identityToken('google', 'other', 'nan@fenwyn.test') }
  expect((await accountOf((await other.outcome('/auth/social', namesake)).token)).id).not.toBe(mine.id)
  // The token was made for one provider and is shown as another's.
  expect(await other.outcome('/auth/social', { ...social, provider: 'apple' })).toBe(400)

  // Both tokens belong to one account. Only the one that logs out stops working, and the other
  // phone stays signed in.
  expect(await other.outcome('/auth/logout', undefined, second.token)).toBe('done')
  expect([await accountOf(second.token), (await accountOf(first.token)).id]).toEqual([401, mine.id])
})

test('a phone gets into the family account that approves its code, with the same token until it has it', async () => {
  let time = Date.now()
  const service = createService({ now: () => time })
  const { outcome, ask } = await signIn(service)
  const family = service.familyApp.openAccount()
  // Only `id` is typed, but the answer holds all that the phone was given, and each call below has
  // to send it back whole.
  const qr = await ask<{ id: string }>('POST', '/auth/qr/start', {})
  const who = { name: 'Ann', family: ['Mira'] }
  expect(await outcome('/auth/qr/poll', qr)).toEqual({ status: 'waiting' })
  // Before the approval there is no token, and an undefined field drops out of the JSON. The claim
  // is answered rather than refused.
  expect(await outcome('/auth/qr/claim', qr)).toEqual({})
  service.familyApp.approve(family.id, { who })
  expect(await outcome('/auth/qr/poll', qr)).toEqual({ status: 'approved', who })
  // A wrong secret gets the same 410 as a code that has run out, so the answer does not tell
  // whether the id exists.
  expect(await outcome('/auth/qr/claim', { ...qr, secret: 'guessed' })).toBe(410)
  const { token } = await outcome('/auth/qr/claim', qr)
  // The session keeps its first token, so claiming again repeats it. Only `complete` marks the
  // session as used, and from then on a claim is a 409.
  expect(await outcome('/auth/qr/claim', qr)).toEqual({ token })
  expect(await outcome('/auth/qr/complete', qr)).toBe('done')
  expect(await outcome('/auth/qr/claim', qr)).toBe(409)
  const code = service.familyApp.transferCode(family.id)
  expect(await outcome('/auth/transfer/claim', { code, swap: true })).toHaveProperty('token')

  const late = await ask('POST', '/auth/qr/start', {})
  // Exactly the 300,000 ms that a code is valid. The limit itself is already too late, since the
  // check is `>=`.
  time += 5 * 60_000
  expect(await outcome('/auth/qr/poll', late)).toBe(410)
})

test('what was written to the developers goes along to another account, and so does their answer', async () => {
  // Messages of one moment have no order.
  let now = Date.now()
  const service = createService({ now: () => now++ })
  const [home, other] = [await signIn(service), await signIn(service)]
  const post = { text: 'Hello there', version: '1', platform: 'web', photos: [], videos: [] }
  const id = crypto.randomUUID()
  // Sent twice under one id, as after a lost answer. The thread below must show it once.
  for (let sent = 0; sent < 2; sent++) await home.send('POST', '/feedback', { ...post, id })
  // The same short text is accepted further down, where `replyTo` names the letter that offers it
  // as a choice.
  expect(await home.outcome('/feedback', { ...post, id: crypto.randomUUID(), text: 'Yes' })).toBe(400)
  const recovery = { userId: service.familyApp.openAccount().id, epoch: 1, expiresAt: '2100-01-01T00:00:00Z' }
  service.developers.write({ text: 'Better?', cards: { choices: ['Yes', 'No'], recovery } })

  // Moving twice must change nothing more: the second time the old account has nothing left to
  // give, and the thread has no extra copies of the first message.
  for (let moved = 0; moved < 2; moved++) await other.outcome('/stories/adopt', { token: home.token })
  expect(await home.ask('GET', '/messages')).toEqual([])
  const thread = await other.ask<FeedbackMessage[]>('GET', '/messages?cards=1')
  expect(thread.map(({ fromDev, text }) => [fromDev, text])).toEqual([
    [false, 'Hello there'],
    [true, expect.stringContaining('stand-in')],
    [true, 'Better?'],
    [true, 'Better?'],
  ])
  // There is no `recovery` here although the letter was written with one, because this request
  // asked for `cards=1` alone. The next test adds `recovery=1` and gets it.
  expect(thread[2]?.cards).toEqual({ audio: [], sounds: [], choices: ['Yes', 'No'], rate: false })
  const answer = { ...post, id: crypto.randomUUID(), text: 'Yes', replyTo: thread[2]?.id }
  expect(await other.outcome('/feedback', answer)).toBe('done')
  // Counts the three messages from the developers and not the family's own, until they are read.
  expect(await other.ask('GET', '/me')).toMatchObject({ mail: 3 })
  await other.send('POST', '/messages/read')
  expect(await other.ask('GET', '/me')).toMatchObject({ mail: 0 })
  // The recovery is turned into a code through the letter that brought it, and another phone can
  // then claim that code like a mailed one.
  const { code } = await other.outcome(`/messages/${thread[2]?.id}/recovery`)
  expect(await home.outcome('/auth/transfer/claim', { code })).toHaveProperty('token')
})

test('by hand, the developers can send everything that the chat shows', async () => {
  const { service, ask, send } = await signIn()
  const { user } = await ask<{ user: { id: string } }>('GET', '/me')
  const boxes = ['photo', 'video', 'file', 'clips', 'sounds', 'answers', 'rate', 'recovery']
  // Takes the shape of a submitted form: each ticked box is sent as `on`, and a line break in the
  // text as `\r\n`, which must arrive in the chat as `\n`.
  const body = new URLSearchParams([
    ...Object.entries({ do: 'write', account: user.id, text: 'One\r\ntwo' }),
    ...boxes.map((box) => [box, 'on']),
  ])
  await service.respond(new Request('http://fenwyn.test/api/_outside', { method: 'POST', body }))
  const [message] = await ask<FeedbackMessage[]>('GET', '/messages?cards=1&recovery=1')
  expect(message).toMatchObject({ fromDev: true, text: 'One\ntwo', cards: { rate: true, recovery: {} } })
  // Sound clips are fetched under `videos` too. There are two of them, hence two sounds at the end
  // of the list of types.
  const paths = [
    ...(message?.photos ?? []).map((id) => `photos/${id}`),
    ...(message?.videos ?? []).map((id) => `videos/${id}`),
    ...(message?.files ?? []).map(({ id }) => `files/${id}`),
    ...(message?.cards?.audio ?? []).map(({ id }) => `videos/${id}`),
  ]
  const types = paths.map(async (path) =>
    (await send('GET', `/messages/${path}`)).headers.get('Content-Type'),
  )
  expect(await Promise.all(types)).toEqual([
    'image/webp',
    'video/mp4',
    'text/plain',
    'audio/wav',
    'audio/wav',
  ])
})

test('a story that is still being written when the phone signs in elsewhere comes along', async () => {
  const service = createService({ makingMs: 50 })
  const [home, other] = [await signIn(service), await signIn(service)]
  // Not awaited yet: the stories have to move while this one is still being written. Awaiting it
  // here would test only the move of a finished story.
  const story = home.ask<OwnStory>('POST', '/stories', ORDER)
  await other.outcome('/stories/adopt', { token: home.token })
  const { id } = await story
  // The order was placed with the home token, but its story has to turn up with the account that
  // took over.
  expect(await other.ask('GET', '/stories')).toMatchObject([{ id }])
})

test('heroes taken from a tale or a world keep their role, and places have none', async () => {
  const { ask } = await signIn()
  const heroes = await ask('GET', '/stories/heroes?ids=tram-1-en')
  expect(heroes).toEqual({
    'tram-1-en': [
      { id: 'nine', name: 'Number Nine', role: 'toy' },
      { id: 'clip', name: 'Clip the mouse', role: 'pet' },
      { id: 'fog', name: 'The fog', role: 'other' },
    ],
  })
  // One hero comes from a tale and two entries from a world. The world also has a place, which
  // joins the cast without a role.
  await ask('POST', '/stories/tram-1-en/heroes/nine')
  await ask('POST', '/stories/worlds/fern-valley/cast/tock', { lang: 'en' })
  await ask('POST', '/stories/worlds/fern-valley/cast/stones', { lang: 'en' })
  const cast = await ask<CastMember[]>('GET', '/stories/cast')
  expect(cast.map(({ kind, role }) => [kind, role])).toEqual([
    ['hero', 'toy'],
    ['hero', 'pet'],
    ['place', undefined],
  ])
})

test('a relative records a voice over a link, without an account', async () => {
  const { service, ask } = await signIn()
  const { id } = await ask<CastMember>('POST', '/stories/cast', {
    kind: 'hero',
    name: 'Nan',
    role: 'grandma',
  })
  const { token } = await ask<{ token: string }>('POST', `/stories/cast/${id}/ask`, {})
  const link = `http://fenwyn.test/api/stories/ask/${token}`
  const body = JSON.stringify({ data: 'AAAA', consent: true, lang: 'en' })
  // Carries no token and no install id, so the link alone has to be enough.
  expect((await service.respond(new Request(`${link}/sample`, { method: 'PUT', body }))).status).toBe(204)
  // `kids` is empty because the family's only cast member is a grandmother, and `done` tells that
  // her sample has arrived.
  expect(await (await service.respond(new Request(link))).json()).toEqual({
    name: 'Nan',
    kids: [],
    done: true,
  })
  expect(await ask('GET', '/stories/cast')).toMatchObject([{ id, asked: true, sample: true }])
})

test('a link gives everything its page shows, and nobody learns who of the family reads', async () => {
  const { ask, send } = await signIn()
  const nan = await ask<CastMember>('POST', '/stories/cast', { kind: 'hero', name: 'Nina', role: 'grandma' })
  await ask('POST', '/stories/hedgehog-en/audio', { mode: 'narrator', reader: nan.id, parts: {} })
  // Looks often enough for the track to be ready before the story is shared, since the link is to
  // include its sound.
  for (let looks = 0; looks < 3; looks++) await ask('GET', '/stories/hedgehog-en')
  const { url } = await ask<{ url: string }>('POST', '/stories/hedgehog-en/share')
  const token = new URL(url).searchParams.get('s')
  const shared = await ask<{ files: Record<string, string>; voices: { mode: string }[] }>(
    'GET',
    `/stories/public/${token}`,
  )
  expect(shared.voices.at(-1)?.mode).toBe('own')
  // Searches the whole answer as text, so the id may not turn up in a file's key or path either.
  expect(JSON.stringify(shared)).not.toContain(nan.id)
  const paths = Object.values(shared.files)
  const answers = await Promise.all(paths.map((path) => send('GET', path)))
  // Lists the paths that failed instead of counting them, so a failure names the missing file.
  expect(paths.filter((_, index) => !answers[index]?.ok)).toEqual([])
  // One pattern for each kind of file: films, sharp pictures, sound effects and voices. Without
  // this, a link with few files would pass as long as those few could be fetched.
  const kinds = [/:anim$/, /:hd$/, /^sfx:/, /^audio:/].map((kind) => expect.stringMatching(kind))
  expect(Object.keys(shared.files)).toEqual(expect.arrayContaining(kinds))
})

test('an account has one video in the making, and the finished one waits to be acknowledged', async () => {
  const { ask, send } = await signIn()
  const first = await ask<ShareVideoJob>('POST', '/stories/boom-en/share-video', { mode: 'teaser' })
  // Another story and another mode, yet the answer is the job already in the making and not a new
  // one.
  expect(await ask('POST', '/stories/egg-en/share-video', { mode: 'full' })).toMatchObject({
    jobId: first.jobId,
  })
  let job = first
  while (job.status !== 'ready') job = await ask('GET', `/stories/boom-en/share-video/${first.jobId}`)
  // Ready is not the same as seen: the job stays active, with `notified` off, until the app
  // acknowledges it.
  expect((await ask<{ job: ShareVideoJob }>('GET', '/stories/share-video/active')).job.notified).toBe(false)
  // The address already begins with `/api`, which `send` puts in front itself, so it is taken off
  // once.
  const film = await send('GET', job.url?.replace('/api', '') ?? '')
  expect(film.headers.get('Content-Type')).toBe('video/mp4')
})

test('an ordered page to colour in turns up among those that are ready', async () => {
  const { ask, send } = await signIn()
  const sources = { arts: ['hedgehog-2'], casts: [], shape: 'landscape' }
  // Nothing has been ordered yet, so the picture is listed but has no pages.
  expect(await ask('POST', '/stories/coloring/ready', sources)).toMatchObject({
    shaped: { 'art:hedgehog-2': {} },
  })
  const order = { art: 'hedgehog-2', level: 'big', shape: 'landscape' }
  const { page, colors } = await ask<ColoringPage>('POST', '/stories/coloring', order)
  expect(colors).toHaveLength(8)
  // The ordered page is filed under its level among the shaped ones, since the order named a
  // shape. `ready` has no page for it.
  expect(await ask('POST', '/stories/coloring/ready', sources)).toEqual({
    ready: { 'art:hedgehog-2': {} },
    shaped: { 'art:hedgehog-2': { big: page } },
  })
  const lying = await (await send('GET', `/stories/coloring/${page}`)).text()
  // Both sizes have the same proportions: 1000 to 667 and 1536 to 1024 are each about 3 to 2.
  expect(lying).toMatch(/^<svg[^>]* viewBox="0 \d+ 1000 667" width="1536" height="1024"/)
  // The name is made of the art, the level and the shape. This one answers with a picture, where
  // the lying page was a drawing in SVG.
  const upright = await send('GET', '/stories/coloring/hedgehog-2.big.portrait')
  expect(upright.headers.get('Content-Type')).toBe('image/webp')
})

test('over a real connection, sounds come in pieces and faults look as they do outside', async () => {
  const service = createService()
  const server = await listen(service)
  const url = `${server.url}/api/stories`
  try {
    // Both ends of a range count, so 10-19 is ten bytes.
    const piece = await fetch(`${url}/audio/boom-en.narrator-f/file`, { headers: { Range: 'bytes=10-19' } })
    expect([piece.status, (await piece.arrayBuffer()).byteLength]).toEqual([206, 10])
    expect(piece.headers.get('Content-Range')).toMatch(/^bytes 10-19\/\d+$/)

    const preflight = { Origin: 'https://fenwyn.test', 'Access-Control-Request-Method': 'PUT' }
    const allowed = await fetch(url, { method: 'OPTIONS', headers: preflight })
    expect(allowed.headers.get('Access-Control-Allow-Origin')).toBe('https://fenwyn.test')
    expect(allowed.headers.get('Access-Control-Allow-Headers')).toContain('X-Merge-End')

    // For one time only, so the same request works again straight afterwards.
    service.faults.set({ kind: 'drop', path: '/stories/library', times: 1 })
    await expect(fetch(`${url}/library`)).rejects.toThrow()
    expect((await fetch(`${url}/library`)).status).toBe(200)

    const device = () => fetch(`${server.url}/api/auth/device`, { method: 'POST' })
    const { token } = await (await device()).json()
    const cast = (init?: RequestInit) =>
      fetch(`${url}/cast`, { ...init, headers: { Authorization: `Bearer ${token}` } })
    // Unlike a dropped request, this one is carried out and just its answer goes missing: the hero
    // is in the cast although the call failed. It has no `times`, so it stays until the reset.
    service.faults.set({ kind: 'lost', path: '/stories', method: 'POST' })
    const body = JSON.stringify({ kind: 'hero', name: 'Mira', role: 'girl' })
    await expect(cast({ method: 'POST', body })).rejects.toThrow()
    expect(await (await cast()).json()).toMatchObject([{ name: 'Mira' }])
    service.faults.reset()

    // The status and headers still arrive, so `fetch` succeeds and the failure comes only while
    // the body is read.
    service.faults.set({ kind: 'cut', times: 1 })
    const cut = await fetch(`${url}/library?lang=en`)
    expect(cut.status).toBe(200)
    await expect(cut.text()).rejects.toThrow()

    service.faults.set({ kind: 'blocked' })
    // The time limit keeps the test from waiting on a blocked service. The reset that follows goes
    // over the same connection, so it has to get through the block.
    await expect(fetch(url, { signal: AbortSignal.timeout(50) })).rejects.toThrow()
    await fetch(`${server.url}/api/_faults?reset`)

    await fetch(`${server.url}/api/_faults?set=html503&times=1`)
    const page = await fetch(`${url}/langs`)
    expect([page.status, page.headers.get('Content-Type')]).toEqual([503, 'text/html'])
  } finally {
    // Runs after a failed check too, as an open server would outlive the test.
    await server.close()
  }
})

test('a photo of the diary is for its family, arrives however often it is sent, and before what names it', async () => {
  const service = createService()
  const [ours, theirs] = [await signIn(service), await signIn(service)]
  const id = crypto.randomUUID()
  const post = async ({ token }: typeof ours, bytes = 10, path = `/photos/${id}`) => {
    const headers = { Authorization: `Bearer ${token}` }
    const body = new Uint8Array(bytes)
    const request = new Request(`http://fenwyn.test/api${path}`, { method: 'POST', headers, body })
    return (await service.respond(request)).status
  }
  const entry = () => ours.outcome('/moments', { id: 'm1', photoId: id })
  // The calls in these arrays run one after another, so the entry really comes before any photo.
  // It is refused for naming one that is not there, and the photo for its size.
  expect([await entry(), await post(ours, 5_000_000)]).toEqual([400, 413])
  // Sending it again is fine for the family that owns it, while the same id from another family is
  // a conflict.
  expect([await post(ours), await post(ours), await post(theirs)]).toEqual([200, 200, 409])
  expect(await entry()).toMatchObject({ id: 'm1' })
  expect(await post(ours, 10, `/photos/${id}/print`)).toBe(200)
  // Another family gets a 404, as if there were no such photo, while its own family gets back the
  // ten bytes that it sent.
  const sizes = [ours, theirs].map(async ({ send }) => {
    const answer = await send('GET', `/photos/${id}`)
    return answer.ok ? (await answer.arrayBuffer()).byteLength : answer.status
  })
  expect(await Promise.all(sizes)).toEqual([10, 404])
})
