import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type BrowserContext, chromium, type Page } from 'playwright'
import { build } from 'vite'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Kind } from '../client/core/storage/diary'
import { chromiumPath } from '../scripts/browser.mjs'
import { listen } from '../service/mount'
import { createService } from '../service/service'

const browser = chromium.launch({ executablePath: chromiumPath() })
const root = mkdtempSync(join(tmpdir(), 'fenwyn-'))
const service = createService()
const host = await listen(service, { root })

beforeAll(async () => {
  await build({
    root: new URL('mirror', import.meta.url).pathname,
    configFile: false,
    logLevel: 'error',
    build: { outDir: root, emptyOutDir: true },
  })
})

afterAll(async () => {
  await (await browser).close()
  await host.close()
  rmSync(root, { recursive: true })
})

const AT = '2026-03-01T20:00:00.000Z'
const minutesLater = (minutes: number) => new Date(Date.parse(AT) + minutes * 60_000).toISOString()

/** An account with one child, and the ways in which another phone of the family writes in its diary. */
function openAccount(name: string) {
  const { id, token } = service.familyApp.openAccount({ children: [{ name }] })
  const diary = service.familyApp.diary(id)
  const babyId = service.familyApp.childrenOf(id)[0]?.id ?? ''
  return {
    token,
    babyId,
    diary,
    enter: (kind: Kind, row: { id: string; [field: string]: unknown }) =>
      diary.put(kind, { babyId, ...row }, 'the other parent'),
  }
}

async function openPage(context: BrowserContext): Promise<Page> {
  const page = await context.newPage()
  await page.goto(host.url)
  return page
}

const newDevice = async () => (await browser).newContext()
const signIn = (page: Page, { token }: { token: string }) =>
  page.evaluate((known) => window.mirror.signIn(known), token)
const idsOf = async (page: Page, kind: Kind) =>
  (await page.evaluate((store) => window.mirror.rows(store), kind)).map(({ id }) => id)

/** A sync that is under way already may have missed the latest. */
async function pulledIds(page: Page, kind: Kind) {
  await page.evaluate(() => window.mirror.pull())
  return idsOf(page, kind)
}

it('opens the diary without a connection, with what the other parent wrote', async () => {
  const account = openAccount('Mira')
  account.enter('sleeps', { id: 'nap', startedAt: AT, endedAt: minutesLater(30) })
  const context = await newDevice()
  const page = await openPage(context)
  await signIn(page, account)
  await expect.poll(() => idsOf(page, 'sleeps')).toEqual(['nap'])

  account.enter('sleeps', { id: 'night', startedAt: minutesLater(60), endedAt: null })
  account.diary.remove('sleeps', 'nap', 'the other parent')
  await expect.poll(() => pulledIds(page, 'sleeps')).toEqual(['night'])

  service.faults.set({ kind: 'drop', path: '/' })
  await page.reload()
  expect(await page.evaluate(() => window.mirror.read('/sleeps'))).toMatchObject([{ id: 'night' }])
  expect(await page.evaluate(() => window.mirror.read('/me'))).toMatchObject({ babies: [{ name: 'Mira' }] })
  service.faults.reset()
  await context.close()
})

it('leaves nothing of a family that signs out in the middle of a sync', async () => {
  const [first, second] = [openAccount('Boris'), openAccount('Clara')]
  for (let index = 0; index < 450; index++) first.enter('diapers', { id: `boris-${index}`, at: AT })
  first.enter('notes', { id: 'boris-note', text: 'Boris sleeps', createdAt: AT })
  const context = await newDevice()
  const page = await openPage(context)
  await signIn(page, first)
  await expect.poll(async () => (await idsOf(page, 'diapers')).length).toBeGreaterThan(0)

  service.faults.set({ kind: 'slow', ms: 700, method: 'GET', times: 6 })
  const late = ['/notes', '/todos', '/me', '/health/meds', '/diapers?limit=200'].map((path) =>
    page.evaluate((asked) => window.mirror.read(asked, { fresh: true }), path),
  )
  await page.evaluate(() => window.mirror.signOut())
  await signIn(page, second)
  await Promise.all(late)
  service.faults.reset()
  await page.evaluate(() => window.mirror.pull())
  const kept = await page.evaluate(() => window.mirror.everything())
  expect(kept).toContain('Clara')
  expect(kept.toLowerCase()).not.toContain('boris')
  expect(kept).not.toContain(first.token)
  await context.close()
})

it('goes on where another open page was closed in the middle of the first sync', async () => {
  const account = openAccount('Dina')
  for (let index = 0; index < 650; index++) account.enter('diapers', { id: `d${index}`, at: AT })
  const context = await newDevice()
  const [one, other] = [await openPage(context), await openPage(context)]
  service.faults.set({ kind: 'slow', ms: 300, path: '/sync' })
  await signIn(one, account)
  await expect.poll(async () => (await idsOf(one, 'diapers')).length).toBeGreaterThan(0)
  await other.reload()
  await one.close()
  service.faults.reset()
  await expect.poll(() => other.evaluate(() => window.mirror.holds('/diapers?limit=200'))).toHaveLength(200)
  expect(await idsOf(other, 'diapers')).toHaveLength(650)
  await context.close()
})

it('shows the newest state, whatever is slow on its way', async () => {
  const account = openAccount('Emil')
  account.enter('feedings', { id: 'bottle', kind: 'bottle', at: AT, amountMl: 90 })
  const context = await newDevice()
  const page = await openPage(context)
  await signIn(page, account)
  await expect.poll(() => idsOf(page, 'feedings')).toEqual(['bottle'])

  // The list was asked for before the nap, and the page of news while both parents change one bottle.
  service.faults.set({ kind: 'slow', ms: 600, path: '/sleeps', method: 'GET', times: 1 })
  const list = page.evaluate(() => window.mirror.read('/sleeps', { fresh: true }))
  await page.evaluate((at) => window.mirror.write('/sleeps', { body: { id: 'nap', startedAt: at } }), AT)
  service.faults.set({ kind: 'json503', path: '/feedings' })
  await page.evaluate(() =>
    window.mirror.write('/feedings/bottle', { method: 'PATCH', body: { note: 'With a spoon' } }),
  )
  account.enter('feedings', { id: 'bottle', kind: 'bottle', at: AT, amountMl: 120 })
  await page.evaluate(() => window.mirror.pull())
  service.faults.reset()
  await page.evaluate(() => window.mirror.sent())
  await list
  await page.evaluate(() => window.mirror.pull())
  expect(await idsOf(page, 'sleeps')).toEqual(['nap'])
  expect(await page.evaluate(() => window.mirror.rows('feedings'))).toMatchObject([
    { id: 'bottle', amountMl: 120, note: 'With a spoon' },
  ])
  await context.close()
})
