import type { ComponentType } from 'preact'
import { safeDiffers, safeGet, safeSet } from '../../../core/platform/storage'
import type { TextKey } from '../../../core/text/catalogue'
import type { IconProps } from '../../../kit/Drawing'
import { ColorIcon, MicIcon, ToysIcon } from '../../../kit/icons'
import { OnwardIcon } from '../../../kit/moreIcons'

export type NewsItem = {
  Icon: ComponentType<IconProps>
  head: TextKey
  sub: TextKey
  text?: TextKey
}

export type Release = {
  version: string
  /** Year, month and day. */
  date: string
  /** Releases with a higher number than the last one shown get a card of their own. */
  guide?: number
  /** How many items the card shows; the others are summed up in one row. */
  lead?: number
  more?: TextKey
  items: NewsItem[]
}

/** What a family finds in the running release, the oldest first: nothing that is still to come. */
export const RELEASE_NOTES: Release[] = [
  {
    version: '1.1.0',
    date: '2026-12-08',
    guide: 1,
    lead: 2,
    more: 'st.whatsNew.more',
    items: [
      {
        Icon: ColorIcon,
        head: 'st.whatsNew.v1.coloringHead',
        sub: 'st.whatsNew.v1.coloringSub',
        text: 'st.whatsNew.v1.coloringText',
      },
      {
        Icon: ToysIcon,
        head: 'st.whatsNew.v1.toysHead',
        sub: 'st.whatsNew.v1.toysSub',
        text: 'st.whatsNew.v1.toysText',
      },
      {
        Icon: MicIcon,
        head: 'st.whatsNew.v1.voiceHead',
        sub: 'st.whatsNew.v1.voiceSub',
        text: 'st.whatsNew.v1.voiceText',
      },
      {
        Icon: OnwardIcon,
        head: 'st.whatsNew.v1.seriesHead',
        sub: 'st.whatsNew.v1.seriesSub',
        text: 'st.whatsNew.v1.seriesText',
      },
    ],
  },
]

const SEEN_GUIDE = 'st.whatsNew.guide'
const SEEN_NEWS = 'st.whatsNew.list'
const SEEDED_AT = 'st.whatsNew.firstRun'

const newestGuide = () => Math.max(0, ...RELEASE_NOTES.map(({ guide = 0 }) => guide))
const newestNews = () => RELEASE_NOTES.at(-1)?.version ?? ''

/** To a new family nothing is new. */
export function seedWhatsNew(isWelcomed: boolean, now = Date.now()) {
  if (isWelcomed || safeGet(SEEN_GUIDE) !== null) return
  markGuideSeen()
  markNewsSeen()
  safeSet(SEEDED_AT, String(now))
}

/** The release whose card is due. */
export function pendingGuide(): Release | null {
  if (!safeDiffers(SEEN_GUIDE, String(newestGuide()))) return null
  const seen = Number(safeGet(SEEN_GUIDE) ?? 0)
  return RELEASE_NOTES.findLast(({ guide = 0 }) => guide > seen) ?? null
}

export const markGuideSeen = () => safeSet(SEEN_GUIDE, String(newestGuide()))

export const hasUnseenNews = () => safeDiffers(SEEN_NEWS, newestNews())
export const markNewsSeen = () => safeSet(SEEN_NEWS, newestNews())
