import { useEffect, useState } from 'preact/hooks'
import { quietly } from '../../../core/platform/jobs'
import { dropPreparedLayer, prepareLayer } from './layer'
import { closeSheet, type LoadedSheet, loadSheet } from './sheet'

/** A picture that is only swiped past isn't worth the work. */
const REST_MS = 500

type Prepared = { sheet: Promise<LoadedSheet>; stop: AbortController }

/**
 * Prepares these pages one after the other, so that a tap on one opens it at once. What isn't wanted any longer is
 * dropped: a sheet takes more room than the whole app. Without a list nothing new is prepared.
 */
export function usePreparedSheets(pages: readonly string[] | undefined) {
  const [prepared] = useState(() => new Map<string, Prepared>())

  useEffect(() => {
    if (!pages) return
    for (const page of [...prepared.keys()]) if (!pages.includes(page)) drop(page)
    let isOver = false
    const timer = setTimeout(async () => {
      for (const page of pages) {
        if (isOver) return
        if (prepared.has(page)) continue
        const stop = new AbortController()
        const sheet = loadSheet(page, undefined, stop.signal)
        prepared.set(page, { sheet, stop })
        const { w = 0, h = 0 } = (await quietly(() => sheet)) ?? {}
        if (!isOver && w > 0) prepareLayer(w, h)
      }
    }, REST_MS)
    return () => {
      isOver = true
      clearTimeout(timer)
    }
  }, [pages?.join(' ')])
  useEffect(
    () => () => {
      for (const page of [...prepared.keys()]) drop(page)
      dropPreparedLayer()
    },
    [],
  )

  function drop(page: string) {
    const given = prepared.get(page)
    prepared.delete(page)
    given?.stop.abort()
    void quietly(async () => given && closeSheet(await given.sheet))
  }

  /** The prepared sheet, which then is the caller's; or a new one. */
  return async (page: string, signal: AbortSignal): Promise<LoadedSheet> => {
    const given = prepared.get(page)
    prepared.delete(page)
    for (const other of [...prepared.keys()]) drop(other)
    const sheet = given && (await quietly(() => given.sheet))
    return sheet ?? loadSheet(page, undefined, signal)
  }
}
