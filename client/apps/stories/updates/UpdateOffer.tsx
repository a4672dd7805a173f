/*
 * Asks the service regularly for an update meant for the signed-in account and shows it in a
 * dialog when the page is free. The watcher does the asking and passes a found offer to the
 * component, whose state holds it until the user answers. The chat token travels with the offer,
 * so that a report is only sent while the same account is signed in. The id of a shown offer is
 * stored, which keeps the dialog from opening for it again.
 */
import { useEffect, useState } from 'preact/hooks'
import * as z from 'zod/mini'
import { installChannel, isNative, platform } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { AppPlugin } from '../../../core/platform/native/app'
import { onReturn } from '../../../core/platform/presence'
import { safeGet, safeSet } from '../../../core/platform/storage'
import { api } from '../../../core/request/api'
import { chatToken } from '../../../core/session/chatToken'
import { useLatest } from '../../../kit/latest'
import { isOccupied } from './busy'
import type { AppUpdate } from './storeUpdate'
import { UpdateDialog } from './UpdateDialog'

const CHECK_EVERY_MS = 30_000
const SEEN = 'nuvika.update-offer.seen'

/**
 * Refuses unreadable dates here, because NaN <= now is false and such an offer would never count
 * as expired.
 */
const moment = z.string().check(z.refine((text) => !Number.isNaN(Date.parse(text))))

/** An update that the service holds for this very account. */
const UpdateOfferRecord = z.object({
  id: z.uuid(),
  store: z.enum(['appStore', 'play', 'rustore', 'appGallery', 'apk']),
  build: z.int().check(z.positive()),
  version: z.nullish(z.string()),
  requestedAt: moment,
  expiresAt: moment,
  status: z.enum(['pending', 'shown', 'opened', 'dismissed', 'obsolete']),
})
type UpdateOfferRecord = z.infer<typeof UpdateOfferRecord>

type Shown = { offer: UpdateOfferRecord; update: AppUpdate; token: string }

/** Shows the service's offer once, when it interrupts nothing. */
export function UpdateOffer({ covered = false }: { covered?: boolean }) {
  const [shown, setShown] = useState<Shown>()
  // The effect below runs only once; through this it reads the present props and state instead of
  // those of the first render.
  const latest = useLatest({ covered, shown })

  useEffect(() => {
    if (!isNative()) return
    return watchOffers(() => latest.current, setShown)
  }, [])

  if (!shown) return null
  const answer = (status: 'opened' | 'dismissed') => () => {
    report(shown, status)
    setShown(undefined)
  }
  return <UpdateDialog u={shown.update} onUpdate={answer('opened')} onClose={answer('dismissed')} />
}

/** Asks again and again; answers how to stop. */
function watchOffers(
  now: () => { covered: boolean; shown?: Shown },
  show: (shown: Shown | undefined) => void,
) {
  let isCancelled = false
  let isAsking = false
  let lastShownId = ''
  let token = chatToken()

  async function ask(current: string) {
    // Asked again after each wait, since the account may have changed or the component gone in the
    // meantime.
    const isOver = () => isCancelled || chatToken() !== current
    const answer = await api<{ offer?: unknown }>('/auth/update-offer', {}, { chat: true })
    const { data: offer } = UpdateOfferRecord.safeParse(answer?.offer)
    if (isOver() || offer?.status !== 'pending') return
    const found = { offer, token: current }
    // Still pending at the service although it was shown here: only the report is repeated,
    // without a second dialog.
    if (offer.id === lastShownId || offer.id === safeGet(SEEN)) return report(found, 'shown')
    const update = await offerToUpdate(offer)
    if (isOver() || document.hidden) return
    // No update comes back for an offer that has expired, belongs to another store or isn't newer
    // than this build.
    if (!update) return report(found, 'obsolete')
    // Nothing is stored or reported here, so the next round tries the same offer again.
    if (now().covered || isOccupied()) return
    lastShownId = offer.id
    show({ ...found, update })
    safeSet(SEEN, offer.id)
    report(found, 'shown')
  }

  async function check() {
    if (isCancelled || isAsking || document.hidden) return
    // A change of account takes down the dialog of the earlier one before anything is asked for
    // the new one.
    if (chatToken() !== token) {
      token = chatToken()
      show(undefined)
    }
    if (!token || now().shown) return
    // The timer and a return to the app can fall together; the flag lets only one request run at a
    // time.
    isAsking = true
    await quietly(() => ask(token ?? ''))
    isAsking = false
  }

  void check()
  const timer = setInterval(check, CHECK_EVERY_MS)
  const stopReturns = onReturn(check)
  return () => {
    isCancelled = true
    clearInterval(timer)
    stopReturns()
  }
}

/** Tells the service what became of an offer, unless somebody else is signed in by now. */
function report({ offer, token }: Pick<Shown, 'offer' | 'token'>, status: UpdateOfferRecord['status']) {
  if (chatToken() !== token) return
  const body = JSON.stringify({ id: offer.id, status })
  void quietly(() => api('/auth/update-offer', { method: 'POST', body }, { chat: true }))
}

/** The update behind an offer, when it fits this phone and is newer than what runs here. */
export async function offerToUpdate(
  offer: UpdateOfferRecord,
  now = Date.now(),
): Promise<AppUpdate | undefined> {
  if (!isNative() || Date.parse(offer.expiresAt) <= now) return undefined
  const [{ build }, channel] = await Promise.all([AppPlugin.getInfo(), installChannel()])
  // Where no channel is known, iOS counts as the App Store and everything else as a plain APK.
  const store = channel ?? (platform() === 'ios' ? 'appStore' : 'apk')
  const ours = Number(build)
  // With build 41 running, an offer of 42 passes and one of 41 doesn't; a build that reads as zero
  // or NaN ends here too.
  if (store !== offer.store || !ours || ours >= offer.build) return undefined
  return { from: offer.store, code: offer.build, direct: true }
}
