/*
 * Tests a family's own sounds on a gallery page instead of the whole app: one is recorded and
 * played after a reload, the other is cut from a file of an hour. Both tests serve the same built
 * folder, `root`, which is made once before them and removed after the browser has closed.
 */
import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from 'playwright'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { buildGallery, PAGE } from '../scripts/visitControls.mjs'
import { closeBrowser, openApp } from './app'
import { createPhone } from './phone/phone'

let root: string
beforeAll(async () => {
  root = await buildGallery()
})
afterAll(async () => {
  await closeBrowser()
  await rm(root, { recursive: true })
})

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** An hour of a low hum, as small as sound files get. */
function anHour() {
  // One byte per sample at 8,000 samples a second: an hour comes to 28,800,000 bytes.
  const samples = Buffer.alloc(3_600 * 8_000)
  // Silence is 128 in unsigned 8-bit sound, so the wave swings between 68 and 188 and stays within
  // a byte.
  for (let at = 0; at < samples.length; at++)
    samples[at] = 128 + 60 * Math.sin((at * 2 * Math.PI * 110) / 8_000)
  const header = Buffer.alloc(44)
  header.write('RIFF')
  // The RIFF length leaves out the first eight bytes of the file: 44 - 8 = 36, plus the samples.
  header.writeUInt32LE(36 + samples.length, 4)
  header.write('WAVEfmt ', 8)
  header.writeUInt32LE(16, 16)
  header.writeUInt16LE(1, 20)
  header.writeUInt16LE(1, 22)
  header.writeUInt32LE(8_000, 24)
  // Bytes per second: 8,000 samples of one channel with one byte each. It has to change along with
  // the rate, the channels or the sample size.
  header.writeUInt32LE(8_000, 28)
  header.writeUInt16LE(1, 32)
  header.writeUInt16LE(8, 34)
  header.write('data', 36)
  header.writeUInt32LE(samples.length, 40)
  return Buffer.concat([header, samples])
}

it('a sound that a family records plays the next evening, without a network', async () => {
  const phone = createPhone('android')
  const { page, url, context, service, errors, close } = await openApp({ phone, root })
  // Granted before the page asks, as nobody is there to answer a permission prompt.
  await context.grantPermissions(['microphone'])
  await page.goto(`${url}/${PAGE}?show=shelf&preview=en`)
  await button(page, 'Your own sound').click()
  await button(page, 'Record').click()
  await page.getByText('0:12 / 1:00').waitFor()
  await button(page, 'Stop recording').click()
  await page.getByLabel('Name').fill('Beeps')
  await button(page, 'Save').click()
  await button(page, 'Play: Beeps').waitFor()

  // Set only once the saved sound has its play button. After the reload, the sound must then come
  // from what was kept on the device.
  service.faults.set({ kind: 'drop' })
  await page.reload()
  await button(page, 'Play: Beeps').click()
  await expect
    .poll(() => phone.callsOf('Noise', 'play'))
    .toMatchObject([{ title: 'Beeps', minutes: 45, fade: 15 }])
  const [played] = phone.callsOf('Noise', 'play')
  // The file name is made of random-looking letters and not of the title, so "Beeps" may not
  // appear in it.
  expect(played?.file).toMatch(/sounds\/s[a-z]{10}\.wav$/)
  await button(page, 'Stop: Beeps').click()
  await expect.poll(() => phone.callsOf('Noise', 'stop')).not.toHaveLength(0)
  expect(errors).toEqual([])
  await close()
})

it('of a file of an hour a minute is taken, at once', async () => {
  const { page, url, errors, close } = await openApp({ root })
  await page.goto(`${url}/${PAGE}?show=shelf&preview=en`)
  await button(page, 'Your own sound').click()
  // Lies in the built folder, so it is removed together with it after the tests.
  const file = join(root, 'hum.wav')
  await writeFile(file, anHour())
  await page.locator('input[type=file]').setInputFiles(file)
  await button(page, 'Listen').waitFor()
  // The exact match takes only a text that is "1:00" as a whole, not a counter such as "0:12 /
  // 1:00".
  await page.getByText('1:00', { exact: true }).waitFor()
  expect(errors).toEqual([])
  await close()
})
