/**
 * Lives through evenings on which a parent signs in over a bad line: answers get lost, and the app is killed at any
 * moment. In the end the right account is open, has all that was made on the way, and no code was needed twice.
 */

import { deviceParts } from '../phone/deviceParts'
import { type Chance, chanceOf } from '../queue/chance'
import { type Device, openFrame, type Shell } from '../queue/frame'
import type { Family, Key } from './family'

const WAYS = ['mail', 'transfer', 'apple', 'google', 'qr', 'device'] as const
const MOST_TRIES = 4
const LIFE_MS = 200
const CALM_MS = 10_000
const INSTALLS = { web: '8', ios: '9', android: 'a' }

type Account = { id: string; token: string; hasChildren: boolean; heroes: string[] }
/** An account that the phone leaves; with an address, a provider or a diary it `stays` as it is. */
type Left = Account & { stays: boolean }
type Phone = { device: Device; shell: Shell | undefined }

let install = ''

/** Answers what went wrong; nothing, if all is well. */
export async function liveThrough(device: Device, seed: number): Promise<string[]> {
  const chance = chanceOf(seed)
  const phone = { device, shell: device === 'web' ? undefined : deviceParts(device, () => {}) }
  install = `00000000-0000-4000-${INSTALLS[device]}000-${seed.toString(16).padStart(12, '0')}`
  localStorage.clear()
  localStorage.setItem('nuvika.install', install)

  const wrongs: string[] = []
  /** The account that was signed in to last. */
  let before: Left | undefined
  for (let left = 1 + chance.below(2); left > 0; left--) {
    const account = await openAccount(chance.is(0.3))
    const key = await keyTo(account, chance.pick(device === 'android' ? WAYS : WAYS.slice(0, -1)))
    await beside('/test/calm', {})
    const made = await trySignIn(phone, key, chance)
    await beside('/test/calm', { calm: 'yes' })
    const refusal = await finish(phone, key, account)
    if (refusal) wrongs.push(`${key.way}: ${refusal}`)

    const there = await heroesOf(account)
    // Others can open the same account: nothing may be taken out of it.
    const stayed = before?.stays ? await heroesOf(before) : []
    const lost = [
      ...without(account.heroes, there),
      ...without(before?.heroes ?? [], before?.stays ? stayed : there),
      ...without(made, [...there, ...stayed]),
    ]
    if (lost.length > 0) wrongs.push(`${key.way}: ${lost} lost`)
    const isSaved = key.way === 'mail' || key.way === 'apple' || key.way === 'google'
    before = { ...account, heroes: there, stays: account.hasChildren || isSaved }
  }
  await beside('/test/over', {})
  return wrongs
}

const without = (names: string[], others: string[]) => names.filter((name) => !others.includes(name))

/** The parent tries, and makes heroes in between, until it works or the evening is over. Answers who is safe. */
async function trySignIn(phone: Phone, key: Key, chance: Chance): Promise<string[]> {
  const made: string[] = []
  for (let tries = 1 + chance.below(MOST_TRIES); tries > 0; tries--) {
    const { family, close } = await openPage(phone)
    const makeHero = async () => {
      const hero = `hero ${tries} for ${key.way}`
      await family.makeHero(hero).then(() => made.push(hero), nothing)
    }
    if (chance.is(0.7)) await makeHero()
    const signingIn = family.signIn(key).then(() => true, nothing)
    const isIn = await Promise.race([signingIn, pause(chance.below(LIFE_MS))])
    if (!isIn && chance.is(0.3)) await makeHero()
    const isLater = family.hasToken() && chance.is(0.5)
    close()
    if (isIn) break
    if (isLater) await beside('/test/later', {})
  }
  return made
}

/** On a good line the app goes on by itself; if it can't, the parent uses the same key again. */
async function finish(phone: Phone, key: Key, { id }: Account): Promise<string | undefined> {
  const { family, close } = await openPage(phone)
  try {
    const until = Date.now() + CALM_MS
    while (family.isUnfinished() && Date.now() < until) await pause(10)
    if (family.isUnfinished()) return 'never done'
    if ((await family.account()) !== id) await family.signIn(key)
    return (await family.account()) === id ? undefined : 'another account is open'
  } catch (error) {
    return String(error)
  } finally {
    close()
  }
}

async function openPage(phone: Phone) {
  const page = await openFrame<Family>(phone)
  await page.family.open()
  return page
}

// ---- Beside the app, on a line of its own ----

async function beside(path: string, body?: object, headers: Record<string, string> = {}) {
  const answer = await fetch(path, {
    method: body ? 'POST' : 'GET',
    body: body && JSON.stringify(body),
    headers: { 'X-Beside': 'yes', 'X-Install': install, 'Content-Type': 'application/json', ...headers },
  })
  if (!answer.ok) throw new Error(`${path} answers ${answer.status}`)
  return answer.status === 204 ? undefined : answer.json()
}

const bearer = (token: string) => ({ Authorization: `Bearer ${token}` })

async function openAccount(hasChildren: boolean): Promise<Account> {
  const { id, token } = await beside('/test/account', { children: hasChildren ? 'yes' : '' })
  const heroes = [`hero of ${id}`]
  await beside('/api/stories/cast', { kind: 'hero', name: heroes[0] }, bearer(token))
  return { id, token, hasChildren, heroes }
}

async function heroesOf({ token }: Account): Promise<string[]> {
  const cast: { name: string }[] = await beside('/api/stories/cast', undefined, bearer(token))
  return cast.map(({ name }) => name)
}

/** What the parent has in hand before the first try. */
async function keyTo({ id, token }: Account, way: Key['way']): Promise<Key> {
  switch (way) {
    case 'mail': {
      const email = `${id}@fenwyn.test`
      await beside('/api/me/email/start', { email }, bearer(token))
      const { code } = await beside('/test/mail', { email })
      await beside('/api/me/email/confirm', { code }, bearer(token))
      await beside('/api/auth/email/login', { email })
      return { way, ...(await beside('/test/mail', { email })) }
    }
    case 'transfer':
      return { way, ...(await beside('/test/transferCode', { id })) }
    case 'apple':
    case 'google': {
      const idToken = btoa(JSON.stringify({ provider: way, subject: id }))
      await beside('/api/auth/social', { provider: way, idToken }, bearer(token))
      return { way, idToken }
    }
    case 'qr': {
      const keys = await beside('/api/auth/qr/start', {})
      await beside('/test/scan', { id, session: keys.id })
      return { way, keys }
    }
    case 'device':
      await beside('/api/me', undefined, { ...bearer(token), 'X-Device-Key': 'ab'.repeat(32) })
      return { way, userId: id }
  }
}

const nothing = () => {}
const pause = (ms: number) => new Promise<undefined>((resolve) => setTimeout(resolve, ms))

Object.assign(window, { liveThrough })
