/*
 * Holds back a build that the service calls too old and leads its user to the store. The hook asks
 * once on mount and again on returns to the app, and remembers a refusal in storage so that it
 * also holds without a network. The screen only opens the store; the gate is lifted by a later
 * check of the hook.
 */
import { useEffect, useRef, useState } from 'preact/hooks'
import { installStore, isNative, platform } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { AppPlugin } from '../../../core/platform/native/app'
import { onReturn } from '../../../core/platform/presence'
import { safeGet, safeRemove, safeSet } from '../../../core/platform/storage'
import { apiBase } from '../../../core/request/hosts'
import { translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'
import { useFocusWithin } from '../../../kit/focus'
import { DownloadIcon } from '../../../kit/icons'
import styles from './ForcedUpdate.module.css'
import { replacementLink, updateInPlace } from './storeUpdate'

/** The build that the service last called too old. */
const OLD_BUILD = 'stories.forceUpdate.build'
const CHECK_EVERY_MS = 60_000
const TIMEOUT_MS = 8_000

/** Whether this build may no longer run. */
export function useForcedUpdate(): boolean {
  const [isRequired, setRequired] = useState(false)
  useEffect(() => {
    if (!isNative()) return
    let isMounted = true
    let isShown = false
    let lastCheckAt = 0
    const show = (required: boolean) => {
      isShown = required
      setRequired(required)
    }

    async function check(isForced = false) {
      // The pause applies only while the gate is down. With the gate up every return asks again,
      // so that a withdrawn requirement frees the user at once.
      if (!isForced && !isShown && Date.now() - lastCheckAt < CHECK_EVERY_MS) return
      lastCheckAt = Date.now()
      const build = Number((await AppPlugin.getInfo()).build)
      // Written this way round, the test also stops on NaN, which fails every comparison.
      if (!(build > 0)) return
      // Without a network the gate must come back all the same.
      if (safeGet(OLD_BUILD) === String(build) && isMounted) show(true)
      const required = await isTooOld(build)
      // An unclear answer changes neither the gate nor the stored build. A fetch that fails or
      // times out throws before this point and has the same effect.
      if (required === undefined || !isMounted) return
      // The build number is stored instead of a plain flag: after an update the number no longer
      // matches, so the new build isn't gated by the old refusal.
      if (required) safeSet(OLD_BUILD, String(build))
      else safeRemove(OLD_BUILD)
      show(required)
    }

    void quietly(() => check(true))
    const stop = onReturn(() => void quietly(check))
    return () => {
      // A check may still be waiting for its answer when the component goes; this keeps it from
      // setting state or storage afterwards.
      isMounted = false
      stop()
    }
  }, [])
  return isRequired
}

async function isTooOld(build: number): Promise<boolean | undefined> {
  const query = new URLSearchParams({ app: 'stories', platform: platform(), build: String(build) })
  const response = await fetch(`${apiBase()}/api/min-build?${query}`, {
    signal: AbortSignal.timeout(TIMEOUT_MS),
  })
  if (!response.ok) return undefined
  // A body of JSON null would make the destructuring throw, hence the empty object.
  const { required }: { required?: unknown } = (await response.json()) ?? {}
  return typeof required === 'boolean' ? required : undefined
}

/** Stands in place of everything; the only way on is the store. */
export function ForcedUpdateScreen() {
  const screen = useRef<HTMLDivElement>(null)
  const [isOpening, setOpening] = useState(false)
  useFocusWithin(screen)
  const open = async () => {
    // Disables the button until the store call has ended, so that a second tap doesn't start
    // another.
    setOpening(true)
    await openStoreForUpdate()
    setOpening(false)
  }
  return (
    <div
      class={styles.screen}
      ref={screen}
      role="dialog"
      aria-modal="true"
      aria-labelledby="update-title"
      tabIndex={-1}
    >
      <DownloadIcon lit size={56} />
      <h1 id="update-title">{translate('st.update.title')}</h1>
      <p>{translate('st.update.body')}</p>
      <button type="button" class={controls.main} disabled={isOpening} onClick={open}>
        {translate('upd.go')}
      </button>
    </div>
  )
}

export async function openStoreForUpdate(): Promise<void> {
  const store = await installStore()
  // The page only leaves for the store link when the update in place reports that it didn't
  // happen.
  if (!(await updateInPlace(store))) location.href = replacementLink(store)
}
