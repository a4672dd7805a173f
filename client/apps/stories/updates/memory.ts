import { isRecord, parseJson, stringsOf } from '../../../core/platform/outside'
import { createNotifier } from '../../../core/platform/store'
import { durableState } from '../../../core/storage/durable'

/** The bundle that came with the app. */
export const BUILT_IN = 'builtin'

/** A bundle that waits to be switched to. */
export type PendingBundle = {
  bundle: string
  /** For the way back to the built-in bundle, the release that is left. */
  release: string
  urgent?: boolean
  storageVersion?: number
}

type Download = { release: string; at: number }

const isText = (value: unknown): value is string => typeof value === 'string'

/** Tells that the state of a release has changed. */
export const otaChanges = createNotifier()

/** One value that outlives the page, read through a check. */
function kept<Value>(name: string, check: (value: unknown) => Value | undefined) {
  const key = `nuvika.ota.${name}`
  return {
    get: () => check(parseJson(durableState.getItem(key))),
    set(value: Value) {
      durableState.setItem(key, JSON.stringify(value))
      otaChanges.notify()
    },
    clear() {
      durableState.removeItem(key)
      otaChanges.notify()
    },
  }
}

/** A list that forgets its oldest entries. */
function keptList(name: string, most: number) {
  const list = kept(name, stringsOf)
  const all = () => list.get() ?? []
  return {
    has: (entry: string) => all().includes(entry),
    add(entry: string) {
      if (!all().includes(entry)) list.set([...all(), entry].slice(-most))
    },
    drop: (entry: string) => list.set(all().filter((other) => other !== entry)),
  }
}

const text = (value: unknown) => (isText(value) ? value : undefined)

export const pending = kept('pending', (value): PendingBundle | undefined => {
  if (!isRecord(value) || !isText(value.bundle) || !isText(value.release)) return undefined
  const { bundle, release, storageVersion } = value
  return {
    bundle,
    release,
    urgent: value.urgent === true,
    ...(typeof storageVersion === 'number' && { storageVersion }),
  }
})
export const applying = kept('applying', text)
export const downloading = kept('downloading', (value): Download | undefined =>
  isRecord(value) && isText(value.release) && typeof value.at === 'number'
    ? { release: value.release, at: value.at }
    : undefined,
)
export const checkedAt = kept('checkedAt', (value) => (typeof value === 'number' ? value : undefined))
export const tries = kept('tries', (value) => (isRecord(value) ? value : undefined))
export const joinedTest = kept('try', text)

export const failedReleases = keptList('failed', 20)
export const sentHits = keptList('sent', 50)
export const endedTests = keptList('ended', 20)
