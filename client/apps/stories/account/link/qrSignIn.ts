import { quietly } from '../../../../core/platform/jobs'
import { recordOf } from '../../../../core/platform/outside'
import { ApiError } from '../../../../core/request/errors'
import { hasLocalDiary } from '../../../../core/storage/diary'
import { storyErrorText } from '../../content/errorText'
import { type Loss, WouldLose } from '../losses'
import { pollQrSession, type QrSession, qrStep, startQrSession, type Who } from './qrSession'

const POLL_EVERY_MS = 2_500

/** What the parent sees of a sign-in by QR code. */
export type QrView = { error?: string } & (
  | { state: 'loading' | 'blocked' | 'expired' | 'failed' | 'ready' }
  /** `isEntering`: the code was approved, and the stories of this device are on their way. */
  | { state: 'waiting'; session: QrSession; endsAt: number; isEntering: boolean }
  | { state: 'who'; who: Who; confirm: () => void }
  /** The code waits until the family has said whether it gives up what only this device has. */
  | { state: 'losing'; losses: readonly Loss[]; giveUp: () => void }
)

type Host = {
  show: (view: QrView) => void
  /** Opens the account: `claim` answers with its token, and `onStored` is for when that is kept. */
  enter: (
    claim: () => Promise<unknown>,
    options: { code: string; discard: boolean; onStored: () => Promise<unknown> },
  ) => Promise<void>
  /** The account is open, even if nobody looks any more. */
  onEntered: () => unknown
}

/** The approval has not reached all of the service yet. */
class NotYet extends Error {}

/** Shows a code and waits until the family app has approved it. Answers how to stop. */
export function startQrSignIn(host: Host): () => void {
  let isStopped = false
  let isConfirmed = false
  let discard = false
  let isEntering = false
  let isEntered = false
  let session: QrSession | undefined
  let endsAt = 0
  /** What went wrong at the last try; it stays in view until one goes well. */
  let trouble: string | undefined
  let nextPoll: ReturnType<typeof setTimeout> | undefined

  const show = (view: QrView) => {
    if (!isStopped) host.show(view)
  }

  /** Nobody will use this code any more. */
  function close() {
    const unused = session
    session = undefined
    if (unused && !isEntered) void quietly(() => qrStep('close', unused))
  }

  async function start() {
    show({ state: 'loading' })
    try {
      if (await hasLocalDiary()) return show({ state: 'blocked' })
      if (isStopped) return
      session = await startQrSession()
      endsAt = performance.now() + session.expiresInMs
    } catch (error) {
      return show({ state: 'failed', error: storyErrorText(error) })
    }
    if (isStopped) return close()
    wait(session)
    await poll(session)
  }

  const wait = (open: QrSession) =>
    show({ state: 'waiting', session: open, endsAt, isEntering, error: trouble })

  async function poll(open: QrSession) {
    if (performance.now() >= endsAt) return show({ state: 'expired' })
    try {
      if (await isOver(open)) return
      trouble = undefined
    } catch (error) {
      if (error instanceof WouldLose) {
        return show({ state: 'losing', losses: error.losses, giveUp: () => giveUp(open) })
      }
      if (isEntered) return show({ state: 'ready', error: storyErrorText(error) })
      if (error instanceof ApiError && error.status === 410) return show({ state: 'expired' })
      if (error instanceof ApiError && error.status === 409) {
        return show({ state: 'failed', error: storyErrorText(error) })
      }
      trouble = error instanceof NotYet ? undefined : storyErrorText(error)
    }
    wait(open)
    if (!isStopped) nextPoll = setTimeout(poll, POLL_EVERY_MS, open)
  }

  /** Asks once, and goes in when that is allowed. Answers whether there is nothing left to ask. */
  async function isOver(open: QrSession): Promise<boolean> {
    const { isApproved, who } = await pollQrSession(open)
    if (isStopped) return true
    if (!isApproved) return false
    if (who && !isConfirmed) {
      show({ state: 'who', who, confirm: () => confirm(open) })
      return true
    }
    // A diary may have been begun in another window.
    if (await hasLocalDiary()) {
      show({ state: 'blocked' })
      close()
      return true
    }
    if (!isStopped) await enter(open)
    return true
  }

  function confirm(open: QrSession) {
    if (isConfirmed) return
    isConfirmed = true
    wait(open)
    void poll(open)
  }

  function giveUp(open: QrSession) {
    discard = true
    wait(open)
    void poll(open)
  }

  async function enter(open: QrSession) {
    isEntering = true
    wait(open)
    try {
      await host.enter(() => claim(open), {
        code: open.id,
        discard,
        onStored() {
          isEntered = true
          return qrStep('complete', open)
        },
      })
      isEntered = true
    } finally {
      isEntering = false
      if (isStopped) close()
    }
    show({ state: 'ready' })
    host.onEntered()
  }

  void start()
  return () => {
    isStopped = true
    clearTimeout(nextPoll)
    // What is under way ends first: its code may be in use.
    if (!isEntering) close()
  }
}

async function claim(session: QrSession): Promise<unknown> {
  const answer = await qrStep('claim', { ...session, swap: true })
  if (!recordOf(answer).token) throw new NotYet()
  return answer
}
