import { afterAll, expect, it } from 'vitest'
import { KNOWN_FAMILY } from '../scripts/phone.mjs'
import { closeBrowser, openApp } from './app'

afterAll(closeBrowser)

it('asks a parent who comes back what was missing, and brings the answer to us when the line allows', async () => {
  const storage = { ...KNOWN_FAMILY, 'st.poll.first': '1', 'st.poll.seen': '1' }
  const app = await openApp({ storage })
  const { page, service } = app
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  await page.clock.setFixedTime(new Date().setHours(12))
  await page.goto(app.url)

  await press('Answer')
  await press('My child gets bored')
  await press('Close')
  service.faults.set({ kind: 'drop', path: '/stories/feedback' })
  await press('Answer')
  await press('Things break')
  await press('Next')
  await press('Something else')
  await page.getByLabel('What’s missing?').fill(' Whales ')
  await press('Next')
  await press('On the road')
  await press('When we learn a language')
  await press('Next')
  expect(await page.getByRole('button', { name: 'Send' }).isDisabled()).toBe(true)
  await press('Just starting')
  await press('Send')
  await page.getByText('Thank you').waitFor()
  await press('Close')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  expect(await page.getByText('4 questions').count()).toBe(0)
  expect(service.received.surveys).toEqual([])

  service.faults.reset()
  await page.reload()
  await expect
    .poll(() => service.received.surveys)
    .toMatchObject([
      {
        kind: 'risk',
        why: 'back',
        first: ['bugs'],
        missing: ['else'],
        other: 'Whales',
        job: 'language',
        english: 'starting',
      },
    ])
  expect(app.errors).toEqual([])
  await app.close()
})
