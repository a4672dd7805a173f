/*
 * Loads the wanted page and keeps hold of the one on the desk. A new key stops the load under way,
 * puts the old painting away and only then loads the next; the result is stored with its key.
 * `onDesk` is a ref beside that state, so that listeners and the last cleanup reach the present
 * painting without a render.
 */
import { useEffect, useRef, useState } from 'preact/hooks'
import type { Drawing } from '../../../../shared/stories/records'
import { steadyNow } from '../../../core/platform/steadyClock'
import { useLatest } from '../../../kit/latest'
import { coloringKey } from '../content/links'
import { drawingsSince } from './drawings'
import { type Choice, type Loading, loadDrawing, loadPage } from './load'
import type { Painting } from './painting'
import type { LoadedSheet } from './sheet'
import type { Colours } from './useColours'

type PageInputs = {
  choice?: Choice
  drawing?: Drawing
  colours: Colours
  sheetOf: (page: string, signal: AbortSignal) => Promise<LoadedSheet>
  onSaved: () => void
}

/** The page on the desk. One that gives way to another is saved first. */
export function usePage(inputs: PageInputs) {
  const { choice, drawing } = inputs
  const latest = useLatest(inputs)
  const [attempt, setAttempt] = useState(0)
  const [loaded, setLoaded] = useState<{ key: string; painting?: Painting; error?: unknown }>({ key: '' })
  const onDesk = useRef<Painting>(undefined)
  const [openedAt] = useState(steadyNow)

  // A drawing that is opened again goes before a choice. The attempt in front makes `retry` a new
  // key, and so a new load of the same page.
  const wanted = drawing
    ? `d:${drawing.id}`
    : choice && `${coloringKey(choice.source.src)}:${choice.level}:${choice.shape}`
  const key = wanted && `${attempt}:${wanted}`

  /** Lets go of the page on the desk, once its paint is kept on this device. */
  async function clear() {
    const before = onDesk.current
    // Emptied before the wait, so that a second call meanwhile finds nothing to put away twice.
    onDesk.current = undefined
    await before?.putAway()
  }

  useEffect(() => {
    if (!key) return
    const stop = new AbortController()
    const loading: Loading = {
      signal: stop.signal,
      // Another phone may have painted until now.
      drawings: () => drawingsSince(openedAt),
      sheet: (page) => latest.current.sheetOf(page, stop.signal),
      onColours(colours, isLate = false) {
        // Late colours replace the palette, but the colour in hand stays once there is paint on
        // the page.
        const hasBegun = isLate && onDesk.current !== undefined && !onDesk.current.isUntouched()
        latest.current.colours.layOut(colours, { isFixed: true, isLate: hasBegun })
      },
      onSaved: () => latest.current.onSaved(),
    }
    const load = async () => {
      await clear()
      // The key may have changed while the old page was put away; its load must not begin then.
      stop.signal.throwIfAborted()
      const painting = await (drawing ? loadDrawing(drawing, loading) : choice && loadPage(choice, loading))
      onDesk.current = painting
      setLoaded({ key, painting })
    }
    load().catch((error: unknown) => {
      // A load that was stopped fails quietly, as its error belongs to a page that nobody wants
      // any longer.
      if (!stop.signal.aborted) setLoaded({ key, error })
    })
    return () => stop.abort()
  }, [key])

  useEffect(() => {
    // A phone may stop a page that nobody sees, and a timer with it.
    const hidden = () => {
      if (document.hidden) void onDesk.current?.save()
    }
    document.addEventListener('visibilitychange', hidden)
    addEventListener('pagehide', hidden)
    return () => {
      document.removeEventListener('visibilitychange', hidden)
      removeEventListener('pagehide', hidden)
      void clear()
    }
  }, [])

  // A result under another key counts as none, so the old painting disappears in the very render
  // that asks for a new page.
  const { painting, error } = loaded.key === key ? loaded : {}
  return { painting, error, retry: () => setAttempt(attempt + 1) }
}
