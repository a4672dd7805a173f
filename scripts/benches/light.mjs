// What the night light costs in a minute: the pictures drawn, and the work of the processor for them.
import { costOfAMinute, watchCosts } from './minute.mjs'
import { openStory } from './story.mjs'

const STORY = 'Boom, said the tail'
const LIGHTS = ['screen', 'heroes', 'orb']

/** @typedef {import('playwright').Browser} Browser */

/** @param {{ url: string, browser: Browser }} app */
export default async function light(app) {
  const costs = []
  for (const mode of LIGHTS) costs.push(...(await measure(app, mode)))
  console.log('The night light, a minute of it, in seconds of one core:')
  console.table(costs)
}

/** @param {{ url: string, browser: Browser }} app @param {string} mode */
async function measure(app, mode) {
  const { page, close } = await openStory(app, { title: STORY, storage: { 'stories.lightMode': mode } })
  await page.getByRole('button', { name: 'Night light', exact: true }).first().click()
  const panel = page.getByRole('dialog').getByRole('button', { name: 'Turn off' })
  await panel.waitFor()
  // The controls go by themselves while the voice reads.
  await panel.waitFor({ state: 'hidden' })

  const costs = await watchCosts(page)
  const speaking = await costOfAMinute(costs)

  const light = { position: { x: 20, y: 20 } }
  await page.getByRole('dialog').click(light)
  await page.getByRole('dialog').getByRole('button', { name: 'Pause' }).click()
  await page.getByRole('dialog').click(light)
  const paused = await costOfAMinute(costs)
  await close()
  return [
    { light: mode, voice: 'reads', ...speaking },
    { light: mode, voice: 'rests', ...paused },
  ]
}
