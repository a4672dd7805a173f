import type { Page } from 'playwright'
import { expect } from 'vitest'

/** A failure stands above the button that was pressed, where the parent looks. */
export async function expectFailureAbove(page: Page, button: string) {
  const failure = await page.getByRole('alert').boundingBox()
  const pressed = await page.getByRole('button', { name: button, exact: true }).boundingBox()
  expect(failure && failure.y + failure.height).toBeLessThanOrEqual(pressed?.y ?? 0)
  expect(pressed && pressed.y + pressed.height).toBeLessThanOrEqual(page.viewportSize()?.height ?? 0)
}
