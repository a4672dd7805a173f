/*
 * Plays a real clip in the page and follows it from its first round through the rest into the
 * second, then stops it. Both draws go into one root with the same address, so the video element
 * found first is the one watched to the end.
 */
import { render } from 'preact'
import { expect, test, vi } from 'vitest'
import src from '../../../../service/data/video.mp4?url'
import { AnimatedArt } from './AnimatedArt'

test('a clip that plays once rests for a breath, begins again, and holds still when it is told to', async () => {
  const root = document.body.appendChild(document.createElement('div'))
  const onBreathe = vi.fn()
  const draw = (run: boolean) => render(<AnimatedArt src={src} once run={run} onBreathe={onBreathe} />, root)
  draw(true)
  await expect.poll(() => root.querySelector('video')?.currentTime).toBeGreaterThan(0)
  const video = root.querySelector('video') ?? expect.fail('no clip')
  const isSeen = () => video.style.opacity === '1'

  // Leaves 0.3 s to play, so the end comes at once.
  video.currentTime = video.duration - 0.3
  await expect.poll(() => onBreathe).toHaveBeenLastCalledWith(true)
  expect([video.paused, isSeen()]).toEqual([true, false])
  await expect.poll(() => onBreathe).toHaveBeenLastCalledWith(false)
  await expect.poll(() => video.paused).toBe(false)
  expect(video.currentTime).toBeLessThan(1)

  draw(false)
  await expect.poll(() => [video.paused, isSeen()]).toEqual([true, true])
  render(null, root)
  root.remove()
})
