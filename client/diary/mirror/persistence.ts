import { quietly } from '../../core/platform/jobs'

let asked: Promise<boolean> | undefined

/** Asks the browser, once a run, to keep what the page stores. */
export function requestPersistence(): Promise<boolean> {
  asked ??= quietly(ask).then((isKept) => isKept ?? false)
  return asked
}

async function ask(): Promise<boolean> {
  if (!navigator.storage?.persist) return false
  if (await navigator.storage.persisted()) return true
  // There it would put a question to a parent who only wants a story.
  if (/Firefox\//.test(navigator.userAgent)) {
    const { state } = await navigator.permissions.query({ name: 'persistent-storage' })
    if (state !== 'granted') return false
  }
  return navigator.storage.persist()
}
