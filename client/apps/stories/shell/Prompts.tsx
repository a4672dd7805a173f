import { useEffect, useRef, useState } from 'preact/hooks'
import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { useAuth } from '../../../core/session/profile'
import { getToken } from '../../../core/session/token'
import { useNestedBack } from '../../../kit/back'
import { lazyScreen } from '../../../kit/lazyScreen'
import { useAreOffersHeld } from '../../../kit/offers'
import { useOnline } from '../../../kit/online'
import { useAccountRestore } from '../account/accountRestore'
import { shouldAsk } from '../account/saveOffer'
import { useUnfinished } from '../account/unfinished'
import { likesAsked, markLikesAsked } from '../content/choices'
import { notePollLaunch, type ReviewKind } from '../support/usage'
import { sendPendingPoll } from '../survey/delivery'
import { markGuideSeen, pendingGuide, seedWhatsNew } from '../updates/news'
import type { AppScreen } from './app'
import { useReviewAfterStory, useReviewDate } from './reviews'
import { useUnfinishedMove } from './unfinishedMove'

const WhatsNewCard = lazyScreen(() =>
  import('../updates/WhatsNew').then((news) => ({ default: news.WhatsNewCard })),
)
const ShareVideoReady = lazyScreen(() => import('../sharing/ShareVideoReady'))
const RestoreSheet = lazyScreen(() => import('../account/RestoreSheet'))
const PhoneUpdates = lazyScreen(() => import('./PhoneUpdates'))

type PromptsProps = {
  /** The family had been through the first screens when the app opened. */
  isWelcomed: boolean
  /** The first screens are shown. */
  isWelcoming: boolean
  /** The service no longer lets this build run. */
  isOutdated: boolean
  onOutdated: (isOutdated: boolean) => void
  overlay?: AppScreen['overlay']
  open: (screen: AppScreen) => void
  /** Rises when another account is signed in. */
  accountChanges: number
  /** This family has something to lose. */
  hasMadeAnything: boolean
  hasKidWithoutLikes: boolean
  /** Hands out, once, what a review may be asked for after a story that was heard to its end. */
  takeReviewKind: () => ReviewKind | undefined
  /** The player's share sheet is open. */
  isSharing: boolean
  /** Rises when the player or its share sheet closes. */
  closings: number
  /** Another account is signed in. */
  onRestored: () => Promise<unknown>
  /** Nobody is signed in any more. */
  onLeft: () => Promise<unknown>
}

/** What the app asks or tells by itself, while nothing else is open. */
export default function Prompts(props: PromptsProps) {
  const { isOutdated, isWelcoming, open, overlay } = props
  const { me } = useAuth()
  const areOffersHeld = useAreOffersHeld()
  const isFree = !isOutdated && !isWelcoming && !overlay && !areOffersHeld
  useEffect(() => {
    notePollLaunch()
    void sendPendingPoll()
  }, [])

  const [guide, setGuide] = useState(() => {
    seedWhatsNew(props.isWelcomed)
    return pendingGuide()
  })
  const leaveGuide = () => {
    markGuideSeen()
    setGuide(null)
  }

  useUnfinished(props.onRestored, props.onLeft)
  useUnfinishedMove(props.onRestored)
  const account = useAccountRestore(props.onRestored)
  const showsAccounts = account.restore !== undefined && !isOutdated && !overlay
  const leaveAccounts = useNestedBack(showsAccounts, account.dismiss)
  useEffect(() => {
    // What a refused session has left may be cleared away only now: the offer is for just this family.
    if (props.accountChanges > 0 && getToken()) account.dismiss()
  }, [props.accountChanges])

  useReviewAfterStory(overlay, props.takeReviewKind)
  useReviewDate(isFree ? me?.review : null)

  const isUnsaved = props.hasMadeAnything && shouldAsk(me)
  const canSave = useSavingReady(isUnsaved)
  const offersSaving = isFree && !account.restore && !guide && canSave
  const asksForLikes = isFree && props.hasKidWithoutLikes && !likesAsked()
  // One question is enough for an evening.
  const hasAsked = useRef(false)
  useEffect(() => {
    if (hasAsked.current || !(offersSaving || asksForLikes)) return
    hasAsked.current = true
    // The sheet itself notes that the family has seen the offer.
    if (offersSaving) return open({ overlay: 'account', how: 'ask' })
    markLikesAsked()
    open({ overlay: 'likes' })
  }, [offersSaving, asksForLikes, open])

  const showsGuide = isFree && !showsAccounts && guide !== null
  return (
    <>
      {showsAccounts && (
        <RestoreSheet
          restore={account.restore ?? { found: [] }}
          busy={account.busy}
          trouble={account.trouble}
          onRestore={account.restoreDeviceAccount}
          onDismiss={leaveAccounts}
        />
      )}
      {showsGuide && (
        <WhatsNewCard
          guide={guide}
          onClose={leaveGuide}
          onMore={() => {
            leaveGuide()
            open({ overlay: 'whatsNew' })
          }}
        />
      )}
      {!isWelcoming && !isOutdated && (
        <ShareVideoReady userId={me?.user.id} covered={props.isSharing} refreshSignal={props.closings} />
      )}
      {isNative() && (
        <PhoneUpdates
          isCovered={!isFree || showsAccounts || showsGuide}
          userId={me?.user.id}
          onOutdated={props.onOutdated}
        />
      )}
    </>
  )
}

/** Nobody is offered, out of the blue, what the connection can't give. */
function useSavingReady(isWanted: boolean): boolean {
  const isOnline = useOnline()
  const [isThere, setThere] = useState(false)
  useEffect(() => {
    if (!isWanted || !isOnline) return
    void quietly(async () => {
      await import('../account/Account')
      setThere(true)
    })
  }, [isWanted, isOnline])
  return isWanted && isOnline && isThere
}
