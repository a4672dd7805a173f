import { useEffect, useState } from 'preact/hooks'
import { isNative } from '../../../core/platform/app'
import { askReviewAt } from '../../../core/reports/review'
import { useAuth } from '../../../core/session/profile'
import { likesAsked, markLikesAsked } from '../content/history'
import type { OverlayId } from './app'
import { lazyScreen } from './lazyScreen'
import { markGuideSeen, pendingGuide, seedWhatsNew } from './news'

const WhatsNewCard = lazyScreen(() => import('./WhatsNew').then((news) => ({ default: news.WhatsNewCard })))
const ShareVideoReady = lazyScreen(() => import('../sharing/ShareVideoReady'))
const PhoneUpdates = lazyScreen(() => import('./PhoneUpdates'))

const DAY_MS = 86_400_000
const SETTLE_MS = 600

export type PromptsProps = {
  /** The family had been through the first screens when the app opened. */
  isWelcomed: boolean
  /** The first screens are shown. */
  isWelcoming: boolean
  overlay?: OverlayId
  open: (overlay: OverlayId) => void
  hasKidWithoutLikes: boolean
  /** The player's share sheet is open. */
  isSharing: boolean
  /** Rises when the player or its share sheet closes. */
  closings: number
  /** The service no longer lets this build run. */
  onOutdated: (isOutdated: boolean) => void
}

/** What the app asks or tells by itself, while nothing else is open. */
export default function Prompts(props: PromptsProps) {
  const { isWelcoming, open, overlay } = props
  const { me } = useAuth()
  const isFree = !isWelcoming && !overlay

  const [guide, setGuide] = useState(() => {
    seedWhatsNew(props.isWelcomed)
    return pendingGuide()
  })
  const leaveGuide = () => {
    markGuideSeen()
    setGuide(null)
  }

  useReviewDate(isFree ? me?.review : null)

  const asksForLikes = isFree && props.hasKidWithoutLikes && !likesAsked()
  useEffect(() => {
    if (!asksForLikes) return
    markLikesAsked()
    open('likes')
  }, [asksForLikes, open])

  const showsGuide = isFree && guide !== null
  return (
    <>
      {showsGuide && (
        <WhatsNewCard
          guide={guide}
          onClose={leaveGuide}
          onMore={() => {
            leaveGuide()
            open('whatsNew')
          }}
        />
      )}
      {!isWelcoming && (
        <ShareVideoReady userId={me?.user.id} covered={props.isSharing} refreshSignal={props.closings} />
      )}
      {isNative() && (
        <PhoneUpdates isCovered={!isFree || showsGuide} userId={me?.user.id} onOutdated={props.onOutdated} />
      )}
    </>
  )
}

/** Asks for a store review when the day that the service chose has come; looks again every day. */
function useReviewDate(date: string | null | undefined) {
  useEffect(() => {
    const due = Date.parse(date ?? '')
    if (Number.isNaN(due)) return
    const waitMs = Math.min(Math.max(due - Date.now(), 0), DAY_MS)
    const timer = setTimeout(() => void askReviewAt(date), waitMs + SETTLE_MS)
    return () => clearTimeout(timer)
  }, [date])
}
