import type { Page } from 'playwright'
import { afterAll, beforeAll, it } from 'vitest'
import { PHONE } from '../scripts/phone.mjs'
import { FIRST_SCREENS, SCREENS } from '../scripts/screens.mjs'
import { visitBuiltApp } from '../scripts/visit.mjs'
import { visitScreens } from '../scripts/visitScreens.mjs'
import { faultsOf } from './faults'

const HALVES = ['even', 'odd'] as const

/** Looks at every other screen: two files side by side take half the time of one. */
export function tryScreens(half: (typeof HALVES)[number]) {
  const names = Object.keys({ ...FIRST_SCREENS, ...SCREENS }).filter((_, index) => HALVES[index % 2] === half)
  let app: Awaited<ReturnType<typeof visitBuiltApp>>
  let screens: Awaited<ReturnType<typeof visitScreens>>
  beforeAll(async () => {
    app = await visitBuiltApp()
    // Nobody looks at the pictures, and drawing them is most of the work.
    const variant = { ...PHONE, language: 'en', density: 1 }
    screens = await visitScreens(app, variant, (name) => names.includes(name))
  })
  afterAll(() => app.close())

  // Each has the whole time of a journey, so that a busy machine may take it.
  it.concurrent.for(names)(
    'the screen “%s” can be read and pressed, by day and by night',
    async (name, { expect }) => {
      const page =
        (await screens.find((screen) => screen.name === name)?.open()) ?? expect.fail('no such screen')
      if (name === 'book') await restAtStart(page)
      expect(await faultsOf(page)).toEqual([])
      await page.context().close()
    },
  )
}

/** The voice turns the pages, and is further on when the machine is busy. */
async function restAtStart(page: Page) {
  await page.getByRole('button', { name: 'Pause', exact: true }).click()
  await page.getByRole('slider', { name: 'Pages' }).press('Home')
}
