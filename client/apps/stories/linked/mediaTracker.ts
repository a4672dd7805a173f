/** Lets the page around the preview follow and steer whatever played last: the narration, a sound or a film. */

import { quietly } from '../../../core/platform/jobs'
import { clamp } from '../../../core/platform/numbers'
import type { FrameMessage, PlayerOrder } from './messages'

/**
 * `loadedmetadata` is here because the length is unknown until then: `len` goes out as 0 first and
 * as the real length after it.
 */
const TOLD_EVENTS = ['play', 'pause', 'ended', 'timeupdate', 'loadedmetadata'] as const

/** `keyOf` names the asset behind an address. */
export function trackMediaElements(
  send: (message: FrameMessage) => void,
  keyOf: (url: string) => string | undefined,
) {
  const { prototype } = HTMLMediaElement
  const usualPlay = prototype.play
  const followed = new Set<HTMLMediaElement>()
  const stopping = new AbortController()
  // Kept apart from the elements, so that an order that comes before anything has played still
  // counts: a volume of 0.3 is set on the first element when it starts.
  const wanted = { volume: 1, rate: 1, loop: false }
  let last: HTMLMediaElement | undefined

  function tell(media: HTMLMediaElement) {
    // An earlier element keeps its listeners, and its late `pause` must not overwrite the state of
    // the one that took over.
    if (media !== last) return
    const { currentSrc, src, paused, ended, currentTime, duration } = media
    send({
      type: 'sound',
      key: keyOf(src || currentSrc) ?? null,
      playing: !paused && !ended,
      at: currentTime,
      len: Number.isFinite(duration) ? duration : 0,
    })
  }

  function follow(media: HTMLMediaElement) {
    // Each pass makes new listener functions, which the browser would not recognise as the same,
    // so without this check a second `play()` would double the messages.
    if (!followed.has(media)) {
      followed.add(media)
      for (const event of TOLD_EVENTS)
        media.addEventListener(event, () => tell(media), { signal: stopping.signal })
    }
    media.volume = wanted.volume
    media.playbackRate = wanted.rate
    media.loop = wanted.loop
    last = media
  }

  prototype.play = function () {
    // A muted film plays on without becoming `last`, so the host keeps steering the sound that is
    // heard.
    if (!(this instanceof HTMLVideoElement && this.muted)) follow(this)
    return usualPlay.call(this)
  }

  return {
    handle(order: PlayerOrder) {
      if (order.op === 'volume') wanted.volume = clamp(order.v, 0, 1)
      if (order.op === 'rate') wanted.rate = order.v
      if (order.op === 'loop') wanted.loop = order.v
      for (const media of followed) {
        if (order.op === 'volume') media.volume = wanted.volume
        if (order.op === 'rate') media.playbackRate = wanted.rate
        if (order.op === 'pause') media.pause()
      }
      // Volume, rate and pause have reached every followed element by now; loop, seek and toggle
      // concern the last one alone.
      if (!last) return
      if (order.op === 'loop') last.loop = order.v
      if (order.op === 'seek') last.currentTime = order.v
      // A seek also starts playback, while a toggle gets to the second branch only if the element
      // was paused.
      if (order.op === 'toggle' && !last.paused) last.pause()
      else if (order.op === 'toggle' || order.op === 'seek') void quietly(() => last?.play())
    },
    dispose() {
      prototype.play = usualPlay
      stopping.abort()
    },
  }
}
