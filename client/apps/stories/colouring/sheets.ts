import { useEffect, useState } from 'preact/hooks'
import { quietly } from '../../../core/platform/jobs'
import { closeSheet, type LoadedSheet, loadSheet } from './sheet'

/** A picture that is only swiped past isn't worth the work. */
const REST_MS = 500

type Prepared = { sheet: Promise<LoadedSheet>; stop: AbortController }

/**
 * Prepares these pages one after the other, so that a tap on one opens it at once. What isn't wanted any longer is
 * dropped: a sheet takes more room than the whole app.
 */
export function usePreparedSheets(pages: readonly string[]) {
  const [prepared] = useState(() => new Map<string, Prepared>())
  const key = pages.join(' ')

  useEffect(() => {
    let isOver = false
    const timer = setTimeout(async () => {
      for (const page of pages) {
        if (isOver) return
        if (prepared.has(page)) continue
        const stop = new AbortController()
        const sheet = loadSheet(page, undefined, stop.signal)
        prepared.set(page, { sheet, stop })
        await quietly(() => sheet)
      }
    }, REST_MS)
    return () => {
      isOver = true
      clearTimeout(timer)
      for (const page of [...prepared.keys()]) drop(page)
    }
  }, [key])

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
