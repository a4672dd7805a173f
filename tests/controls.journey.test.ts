/*
 * Collects the faults found on the pages that two visits hand over, each prefixed with its look,
 * and fails at the end with all of them.
 */
import type { Page } from 'playwright'
import { expect, it } from 'vitest'
import { visitControls, visitSounds } from '../scripts/visitControls.mjs'
import { faultsOf } from './faults'

it('every control can be read and pressed, in large letters and right to left as well', async () => {
  const faults: string[] = []
  const see = async (page: Page, look: string) => {
    for (const fault of await faultsOf(page)) faults.push(`${look}, ${fault}`)
  }
  await visitControls(see)
  await visitSounds(see)
  expect(faults).toEqual([])
})
