import { afterAll, expect, it } from 'vitest'
import { closeBrowser, openApp } from './app'
import { createPhone } from './phone/phone'
import { releases } from './phone/releases'
import { updater } from './phone/updater'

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
  /** Time for a switch: it asks the phone a few things, one after the other. */
  const askPhone = () =>
    app.page.evaluate(async () => {
      for (let question = 0; question < 10; question++)
        await window.phoneCall?.({ plugin: 'StoryPlayer', method: 'state', options: {} })
    })
  /** The service offers this release from now on. */
  const offer = async (id: string) => {
    const json = maker.publish(id, { urgent: true })
    await app.page.route('**/api/ota?*', (route) => route.fulfill({ json }))
  }
  /** On a slow phone a switch could come between what is done here and the next thing. */
  const holdSwitches = () =>
    app.page.evaluate(() =>
      document.body.appendChild(document.createElement('div')).setAttribute('role', 'dialog'),
    )
  const allowSwitches = () =>
    app.page.evaluate(() => document.querySelector('body > [role=dialog]:empty')?.remove())
  await offer('r2')
  await app.page.goto(app.url, { waitUntil: 'domcontentloaded' })
  await holdSwitches()
  await app.page.getByText(story).first().click()
  await expect.poll(() => app.page.evaluate(() => history.state?.overlay)).toBe('player')
  await allowSwitches()
  comeBack()
  await expect.poll(() => state.downloads.length).toBe(1)
  comeBack()
  await askPhone()
  await holdSwitches()
  phone.pressBack()
  await expect.poll(() => app.page.evaluate(() => history.state)).toBeNull()
  const writing = app.page.locator('textarea')
  await app.page.evaluate(() => document.body.append(document.createElement('textarea')))
  await writing.focus()
  await allowSwitches()
  comeBack()
  await askPhone()
  expect(state.running).toBe('builtin')

  await writing.evaluate((field) => field.remove())
  comeBack()
  await expect.poll(() => state.running).toBe('bundle-r2')
  await app.page.reload()
  await expect.poll(() => phone.callsOf('CapacitorUpdater', 'notifyAppReady').length).toBe(2)

  // The next one breaks before it can say that it works.
  await offer('r3')
  phone.hang('CapacitorUpdater.notifyAppReady')
  await expect.poll(() => state.downloads.length).toBe(2)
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

it('offers the build that the service chose for this family once, and tells what became of it', async () => {
  const app = await openApp({ phone: createPhone('android') })
  const { token } = await (await fetch(`${app.url}/api/auth/device`, { method: 'POST' })).json()
  await app.context.addInitScript((own) => {
    if (!localStorage.getItem('nuvika:token')) localStorage.setItem('nuvika:token', own)
  }, token)
  const offer = {
    id: '0b0f4f9e-6a50-4b0c-9f0e-0a4a7c5b2c11',
    store: 'play',
    build: 6001,
    requestedAt: new Date().toISOString(),
    expiresAt: new Date(Date.now() + 3_600_000).toISOString(),
    status: 'pending',
  }
  const told: string[] = []
  await app.page.route('**/api/auth/update-offer', (route) => {
    const answer = route.request().postDataJSON()
    if (answer) told.push(answer.status)
    return route.fulfill({ json: { offer } })
  })
  await app.page.goto(app.url)
  const dialog = app.page.getByRole('dialog', { name: 'A new version is out' })
  await dialog.getByRole('button', { name: 'Later' }).click()
  await expect.poll(() => told).toEqual(['shown', 'dismissed'])
  await app.page.reload()
  await expect.poll(() => told).toEqual(['shown', 'dismissed', 'shown'])
  expect(await dialog.count()).toBe(0)
  await app.close()
})
