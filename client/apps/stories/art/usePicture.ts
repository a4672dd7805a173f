/** How one picture comes: from the next host when one fails, again when it stalls, anew when the page wakes. */

import { useCallback, useEffect, useLayoutEffect, useRef } from 'preact/hooks'
import { useLatest } from '../../../kit/latest'
import { afterVisibleTime, onWake } from '../media/awake'
import { cdnBaseOf, markCdnOk, reportImageFailure, useMediaHost } from '../media/cdn'
import { forgetArtLoaded, isArtLoaded, markArtLoaded } from './loaded'
import { useStateOf } from './stateOf'

const STALL_MS = 5_000
const MOST_RETRIES = 2

type Progress = {
  /** The media hosts that failed for this picture. */
  tried: { base: string; url: string }[]
  isBroken: boolean
  /** An error came while nobody could see the page; it says nothing about the picture. */
  isDeferred: boolean
  attempt: number
  retries: number
  /** What came last, and as which version of the picture. */
  came?: { url: string; version: string }
}
const FRESH: Progress = { tried: [], isBroken: false, isDeferred: false, attempt: 0, retries: 0 }

type PictureOptions = {
  /** Everything begins anew when it changes. */
  resetKey: string
  /** Tells the versions of one picture apart; one that is shown stays, wherever later ones come from. */
  version: string
  urlFor: (triedBases: string[]) => string | null
  /** Whether it may load; a picture that came before shows in any case. */
  isActive: boolean
  /** The service's path of the picture: when it comes, its host counts as working. */
  path?: string
  /** What the picture is called in a report on a failing host. */
  label: string
  /** Turns to a plainer version of the picture, or answers false when there is none. */
  fallBack?: () => boolean
  /** Takes such fallbacks back; answers whether there were any. */
  revive?: () => boolean
  isBrokenAfterRetries: boolean
}

export type LoadingPicture = ReturnType<typeof usePicture>

export function usePicture(options: PictureOptions) {
  const { resetKey, version, isActive, path, label, fallBack, revive } = options
  const [own, setOwn] = useStateOf(resetKey, FRESH)
  const change = (changes: Partial<Progress>) => setOwn((last) => ({ ...last, ...changes }))
  useMediaHost()

  const element = useRef<HTMLImageElement | null>(null)
  const setRef = useCallback((image: HTMLImageElement | null) => {
    element.current = image
  }, [])

  const src = own.isBroken
    ? null
    : own.came?.version === version
      ? own.came.url
      : options.urlFor(own.tried.map(({ base }) => base))
  const wasReady = src !== null && own.came?.url !== src && isArtLoaded(src)
  const shown = src !== null && (own.came?.url === src || isArtLoaded(src))
  const shouldLoad = src !== null && (isActive || shown)
  const loading = shouldLoad && !shown && !own.isDeferred

  const tryAgain = (changes: Partial<Progress>) =>
    setOwn((last) => ({ ...last, attempt: last.attempt + 1, ...changes }))
  const startOver = () => tryAgain({ isBroken: false, isDeferred: false, tried: [], retries: 0 })

  const settle = (url: string) => {
    markArtLoaded(url)
    for (const failure of own.tried) reportImageFailure(failure.url, label)
    // A copy on this device says nothing about the network.
    if (!/^(blob|data):/.test(url)) markCdnOk(url, path)
    change({ came: { url, version }, isDeferred: false })
  }

  const onLoad = (event: Event) => {
    if (src && isStanding(event)) settle(src)
  }

  const onError = (event: Event) => {
    if (!src || !isStanding(event)) return
    if (document.hidden) return change({ isDeferred: true })
    const base = cdnBaseOf(src)
    if (base !== undefined && !own.tried.some((failure) => failure.base === base)) {
      return change({ tried: [...own.tried, { base, url: src }] })
    }
    change(fallBack?.() ? { tried: [] } : { isBroken: true })
  }

  const onStall = () => {
    if (!src || reportImageFailure(src, label)) return
    if (own.retries < MOST_RETRIES) tryAgain({ retries: own.retries + 1 })
    else if (options.isBrokenAfterRetries) change({ isBroken: true })
  }

  const retry = () => {
    revive?.()
    startOver()
  }

  const wake = () => {
    const isRevived = revive?.()
    if (isRevived || own.isBroken || own.isDeferred) return startOver()
    const image = element.current
    if (!src || !image) return
    const isWhole = image.complete && image.naturalWidth > 0
    if (shown && image.complete && !isWhole) {
      // The system took the picture away while the app slept.
      forgetArtLoaded(src)
      tryAgain({ came: undefined, retries: 0 })
    } else if (!shown && isWhole) settle(src)
    else if (!shown) tryAgain({ retries: 0 })
  }

  // A picture from the memory of the browser is there before any event could tell.
  useLayoutEffect(() => {
    const image = element.current
    if (src && !shown && image?.complete && image.naturalWidth > 0) settle(src)
  }, [src, shouldLoad, own.attempt])

  const latest = useLatest({ onStall, wake })
  useEffect(
    () => (loading ? afterVisibleTime(STALL_MS, () => latest.current.onStall()) : undefined),
    [loading, src, own.attempt],
  )
  useEffect(() => onWake(() => latest.current.wake()), [])

  return {
    setRef,
    src,
    /** The picture is there. */
    shown,
    /** It was there before this place asked for it, so it needs no fade. */
    wasReady,
    /** It came while this place waited for it. */
    came: src !== null && own.came?.url === src,
    /** What was shown before, for as long as its successor takes. */
    before: !shown && own.came ? own.came.url : undefined,
    shouldLoad,
    loading,
    broken: own.isBroken,
    attempt: own.attempt,
    onLoad,
    onError,
    retry,
  }
}

/** An element that was taken out may still finish; that no longer concerns anyone. */
const isStanding = (event: Event) => event.currentTarget instanceof Node && event.currentTarget.isConnected
