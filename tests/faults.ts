import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { Page } from 'playwright'

const AXE = readFileSync(fileURLToPath(import.meta.resolve('axe-core/axe.min.js')), 'utf8')

/** What keeps somebody from reading or pressing what a page shows, by day and by night. */
export async function faultsOf(page: Page): Promise<string[]> {
  await page.evaluate(AXE)
  const day = await page.evaluate(seriousFaults, 'light')
  const night = await page.evaluate(seriousFaults, 'dark')
  return [...day, ...night, ...(await page.evaluate(smallTargets))]
}

/** Runs in the page. */
async function seriousFaults(theme: string): Promise<string[]> {
  const { axe } = window as unknown as { axe: typeof import('axe-core') }
  document.documentElement.dataset.theme = theme
  await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)))
  // What goes round and round, or follows a scroll, never ends.
  const ending = document
    .getAnimations()
    .filter(
      ({ playState, timeline, effect }) =>
        playState === 'running' &&
        timeline === document.timeline &&
        Number.isFinite(effect?.getComputedTiming().endTime),
    )
  await Promise.allSettled(ending.map(({ finished }) => finished))
  // Words that the voice has not reached are pale on purpose, and a short month is read out in full.
  const { violations } = await axe.run(
    { exclude: ['[data-segment]'] },
    { resultTypes: ['violations'], rules: { 'label-content-name-mismatch': { enabled: false } } },
  )
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${theme}: ${id} ${html.slice(0, 150)}`))
}

/** Runs in the page: what can be pressed must answer a finger 22 px to each side of its middle. */
function smallTargets(): string[] {
  const REACH_PX = 21.5
  const small: string[] = []
  for (const target of document.querySelectorAll<HTMLElement>('button:enabled, a[href], input, textarea')) {
    if (target.closest('[inert]') || !target.checkVisibility({ visibilityProperty: true })) continue
    // What only a screen reader sees is pressed by its label, or by no finger at all.
    const isUnseen = target.offsetWidth <= 1
    const pressed = isUnseen ? target.closest('label') : target
    if (!pressed) continue
    pressed.scrollIntoView({ block: 'center', inline: 'center', behavior: 'instant' })
    const { left, top, width, height } = pressed.getBoundingClientRect()
    const answers = (dx: number, dy: number) => {
      const hit = document.elementFromPoint(left + width / 2 + dx, top + height / 2 + dy)
      return target.contains(hit) || hit?.closest('label, [data-noswipe]')?.contains(target)
    }
    if (answers(-REACH_PX, 0) && answers(REACH_PX, 0) && answers(0, -REACH_PX) && answers(0, REACH_PX))
      continue
    small.push(
      `too small: ${target.ariaLabel ?? target.textContent} ${Math.round(width)}×${Math.round(height)}`,
    )
  }
  return small
}
