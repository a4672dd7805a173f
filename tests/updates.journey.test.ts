import { afterAll, expect, it } from 'vitest'
import { closeBrowser, openApp } from './app'
import { createPhone } from './shell/phone'
import { releases } from './shell/releases'
import { updater } from './shell/updater'

afterAll(closeBrowser)

const story = /The hedgehog who/i

it('changes to a new release when nobody reads or writes, and leaves one that does not come up', async () => {
  const maker = releases()
  const { plugin, state } = updater(maker)
  const phone = createPhone('android', { CapacitorUpdater: plugin })
  const app = await openApp({ phone })
  const comeBack = () => {
    phone.setActive(false)
    phone.setActive(true)
  }
  /** The service offers this release from now on. */
  const offer = async (id: string) => {
    const json = maker.publish(id, { urgent: true })
    await app.page.route('**/api/ota?*', (route) => route.fulfill({ json }))
  }
  await offer('r2')
  await app.page.goto(app.url)
  await app.page.getByText(story).first().click()
  await expect.poll(() => app.page.evaluate(() => history.state?.overlay)).toBe('player')
  comeBack()
  await expect.poll(() => state.downloads.length).toBe(1)
  comeBack()
  await app.page.waitForTimeout(300)
  phone.pressBack()
  await expect.poll(() => app.page.evaluate(() => history.state)).toBeNull()
  await app.page.evaluate(() => {
    const field = document.body.appendChild(document.createElement('textarea'))
    field.focus()
  })
  comeBack()
  await app.page.waitForTimeout(300)
  expect(state.running).toBe('builtin')

  await app.page.evaluate(() => document.querySelector('textarea')?.remove())
  comeBack()
  await expect.poll(() => state.running).toBe('bundle-r2')
  await app.page.reload()
  await expect.poll(() => phone.callsOf('CapacitorUpdater', 'notifyAppReady').length).toBe(2)

  // The next one breaks before it can say that it works.
  await offer('r3')
  phone.hang('CapacitorUpdater.notifyAppReady')
  await expect.poll(() => state.downloads.length, { timeout: 10_000 }).toBe(2)
  await expect.poll(() => state.running).toBe('bundle-r3')
  state.rollBack()
  phone.mend('CapacitorUpdater.notifyAppReady')
  const failed = app.page.waitForRequest((request) => /"r3","event":"fail"/.test(request.postData() ?? ''))
  await app.page.reload()
  await failed
  expect(state.running).toBe('bundle-r2')
  expect(app.errors).toEqual([])
  await app.close()
})
