/*
 * Shows how a test release is doing and the buttons that fit that state. The state comes from
 * useTestRelease, which reads it once at the start and again at each change that onOtaChange
 * reports. A button runs its action quietly and takes no result from it: what the card shows next
 * follows from the state that is read afterwards. Until the first answer has come, nothing is
 * drawn.
 */
import { useEffect, useState } from 'preact/hooks'
import { quietly } from '../../../../core/platform/jobs'
import { translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import { useFocusKept } from '../../../../kit/focus'
import { NewIcon } from '../../../../kit/moreIcons'
import { Spinner } from '../../../../kit/Spinner'
import {
  applyTestRelease,
  joinTestRelease,
  leaveTestRelease,
  onOtaChange,
  type TestReleaseState,
  testReleaseState,
} from '../../updates/testReleases'
import styles from './TestReleaseCard.module.css'

/**
 * The check against Record makes a state without a text here a type error.
 */
const TEST_STATE_KEYS = {
  offer: 'ota.test.offer',
  loading: 'ota.test.loading',
  ready: 'ota.test.ready',
  on: 'ota.test.on',
  failed: 'ota.test.failed',
  ended: 'ota.test.ended',
  web: 'ota.test.web',
} as const satisfies Record<TestReleaseState, string>

type Action = {
  key: 'ota.test.try' | 'ota.test.restart' | 'ota.test.leave'
  run: (id: string) => Promise<unknown>
}

/**
 * States that are missing here get no main button: "loading" has only the cancel button, and
 * "failed", "ended" and "web" have none.
 */
const MAIN_ACTIONS: Partial<Record<TestReleaseState, Action>> = {
  offer: { key: 'ota.test.try', run: joinTestRelease },
  ready: { key: 'ota.test.restart', run: applyTestRelease },
  on: { key: 'ota.test.leave', run: leaveTestRelease },
}

/** Offers a release that only this family may try, and the way out of it. */
export function TestReleaseCard({ id, label }: { id: string; label: string }) {
  const state = useTestRelease(id)
  /** How the release was doing when the last button was pressed: a download goes on long after that. */
  const [pressedIn, setPressedIn] = useState<TestReleaseState>()
  // Buttons are locked only while the state is still the one they were pressed in. After a press
  // in "offer" the state turns to "loading", the two differ, and cancel works though the join
  // hasn't finished. The first test is for the time before any state is known, when both are
  // undefined.
  const isBusy = pressedIn !== undefined && pressedIn === state
  useFocusKept(isBusy)
  if (!state) return null

  async function run(action: (id: string) => Promise<unknown>) {
    setPressedIn(state)
    // The card goes by what has become of the release.
    await quietly(() => action(id))
    setPressedIn(undefined)
  }

  const main = MAIN_ACTIONS[state]
  return (
    <span class={styles.card}>
      <b class={styles.title}>
        {state === 'loading' ? <Spinner /> : <NewIcon />}
        <bdi>{label}</bdi>
      </b>
      <span class={controls.note} role="status">
        {translate(TEST_STATE_KEYS[state])}
      </span>
      <span class={classes(controls.chips, styles.actions)}>
        {main && (
          <button type="button" class={controls.chip} disabled={isBusy} onClick={() => run(main.run)}>
            {translate(main.key)}
          </button>
        )}
        {(state === 'loading' || state === 'ready') && (
          <button type="button" class={controls.chip} disabled={isBusy} onClick={() => run(leaveTestRelease)}>
            {translate('ota.test.cancel')}
          </button>
        )}
      </span>
    </span>
  )
}

function useTestRelease(id: string): TestReleaseState | undefined {
  const [state, setState] = useState<TestReleaseState>()
  useEffect(() => {
    // Numbers the reads, because answers can come out of order. If read 1 answers after read 2 was
    // asked, 1 is no longer the latest and its answer is dropped.
    let asked = 0
    async function read() {
      const question = ++asked
      const now = await testReleaseState(id)
      if (question === asked) setState(now)
    }
    void read()
    const stop = onOtaChange(read)
    return () => {
      // Makes a read that is still on its way outdated, so it can't set the state of an earlier
      // id.
      asked++
      stop()
    }
  }, [id])
  return state
}
