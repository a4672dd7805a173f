/**
 * Lives through evenings on a bad line: a family writes, the page is killed at any moment, opened again,
 * and in the end everything must be with the service. Runs in a browser, with each evening's page in a frame.
 */

import { HOUR_MS } from '../../client/core/platform/spans'
import { deviceParts } from '../phone/deviceParts'
import { type Chance, chanceOf } from './chance'
import type { Family } from './family'
import { type Device, openFrame, type Shell, unreliable } from './frame'
import { forgetPage, hasWholeCopy, isAllInShell } from './pageStorage'
import type { Account } from './service'

const DEEDS_A_PAGE = 15
const LIFE_MS = 40
const DRAIN_MS = 10_000
const NOTES = ['a', 'b', 'c']
const MESSAGES = ['first', 'second', 'third']

/** What the family did, and of what the app said that it is safe. */
type Deed = { path: string; method: string; body?: Record<string, unknown>; page: Page; isSafe: boolean }

let clockMs = 0

/** Answers what went wrong; nothing, if all is well. */
export async function liveThrough(device: Device, seed: number): Promise<string[]> {
  const chance = chanceOf(seed)
  const name = `${device}${seed}`
  const parts = device === 'web' ? undefined : deviceParts(device, () => {})
  // Not both at once: what the shell refuses lives in the page's storage until the next start.
  const isForgetful = chance.is(0.5)
  const shell = parts && !isForgetful ? unreliable(parts, chance) : parts
  const deeds: Deed[] = []
  await forgetPage()
  for (let page = 2 + chance.below(4); page > 0; page--) {
    const open = await openPage(name, device, shell)
    await write(open, deeds, chance)
    await pause(chance.below(LIFE_MS))
    open.kill()
    if (chance.is(0.3)) clockMs += chance.below(8) * HOUR_MS
    if (isForgetful && chance.is(0.4) && (shell ? isAllInShell() : await hasWholeCopy()))
      await loseStorage(shell !== undefined)
  }

  await fetch(`/calm?family=${name}`)
  const last = await openPage(name, device, shell)
  for (let tries = 0; tries < 20 && last.family.hasPending(); tries++) {
    clockMs += 7 * HOUR_MS
    await last.family.waitForDrain(DRAIN_MS).catch(() => {})
  }
  const isStuck = last.family.hasPending()
  last.kill()
  const account: Account = await (await fetch(`/account?family=${name}`)).json()
  return [...(isStuck ? ['something still waits'] : []), ...account.wrongs, ...missing(deeds, account)]
}

/** One thing after the other or all at once, as it comes. */
async function write(page: Page, deeds: Deed[], chance: Chance) {
  for (let left = chance.below(DEEDS_A_PAGE); left >= 0; left--) {
    const deed = nextDeed(page, deeds, chance)
    deeds.push(deed)
    const { path, method, body } = deed
    const isChat = path.startsWith('/feedback') || path.startsWith('/messages')
    const writing = page.family.write(path, { method, body, chat: isChat }).then(
      () => {
        deed.isSafe = page.isOpen
      },
      () => {},
    )
    // The last one may be cut off at any moment.
    if (left > 0 && chance.is(0.5)) await writing
    if (left > 0 && chance.is(0.3)) await pause(chance.below(10))
  }
}

function nextDeed(page: Page, deeds: Deed[], chance: Chance): Deed {
  const value = deeds.length + 1
  const deed = (method: string, path: string, body?: Deed['body']) => ({
    method,
    path,
    body,
    page,
    isSafe: false,
  })
  /** A field of its own tells whether this edit is lost, the common one whether edits change places. */
  const edit = (path: string) => deed('PATCH', path, { last: value, [`edit${value}`]: value })
  if (chance.is(0.15)) return deed('POST', '/feedback', { id: `m${value}`, text: 'Hello' })
  if (chance.is(0.2)) return deed('POST', `/messages/${chance.pick(MESSAGES)}/reaction`, { emoji: value })
  if (chance.is(0.2)) return edit('/me/lang')

  const id = `${chance.pick(NOTES)}${chance.below(1 + deeds.length / 10)}`
  const ofNote = deeds.filter(({ path, body }) => path === `/notes/${id}` || body?.id === id)
  if (ofNote.length === 0) return deed('POST', '/notes', { id })
  // A note that a killed page may not have kept is not there to be changed.
  const isGone = ofNote.some((one) => one.method === 'DELETE' || (!one.isSafe && one.page !== page))
  if (isGone) return edit('/me/units')
  const isNew = ofNote.every((one) => one.page === page)
  if (isNew && chance.is(0.1)) return deed('POST', '/notes', { id })
  if (chance.is(0.3)) return deed('DELETE', `/notes/${id}`)
  return edit(`/notes/${id}`)
}

/** What the app called safe and the service doesn't have. */
function missing(deeds: Deed[], { rows }: Account): string[] {
  return deeds
    .filter(({ isSafe }) => isSafe)
    .flatMap(({ method, path, body = {} }) => {
      const key = method === 'POST' && body.id ? `${path}/${body.id}` : path
      const row = rows[key]
      const isDeleted = deeds.some((deed) => deed.method === 'DELETE' && deed.path === key)
      if (method === 'DELETE') return row ? [`${key} is still there`] : []
      if (!row) return isDeleted ? [] : [`${key} is lost`]
      return Object.entries(body)
        .filter(([field, value]) => typeof value === 'number' && !(Number(row[field]) >= value))
        .map(([field, value]) => `${key} lost ${field} ${value}`)
    })
}

// ---- The page and its device ----

type Page = { family: Family; isOpen: boolean; kill: () => void }

async function openPage(name: string, device: Device, shell: Shell | undefined): Promise<Page> {
  const { family, close } = await openFrame<Family>({ device, shell }, () => clockMs)
  await family.open(name)
  const page: Page = {
    family,
    isOpen: true,
    kill() {
      page.isOpen = false
      close()
    },
  }
  return page
}

async function loseStorage(isAllLost: boolean) {
  if (isAllLost) await forgetPage()
  else localStorage.clear()
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

Object.assign(window, { liveThrough })
