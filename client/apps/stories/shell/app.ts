import type { PollKind, PollReason } from '../../../../shared/stories/poll'
import type { CastMember, OwnStory } from '../../../../shared/stories/records'
import { inTime, quietly } from '../../../core/platform/jobs'
import { useShowing } from '../../../core/platform/showing'
import { ensureDeviceAccount } from '../../../core/session/deviceAccount'
import { PHONE_ASIDE, useMediaQuery } from '../../../kit/mediaQuery'
import { useOverlay } from '../../../kit/overlay'
import type { AccountMode } from '../account/useAccountSheet'
import type { NewMember } from '../content/cast'
import type { SearchStart } from '../home/shelves'
import type { OrderStart } from '../order/props'
import type { PlayerSource } from '../player/props'
import { type PlayerTarget, usePlayerNews } from './playerNews'
import { useStories } from './stories'
import { tabsFor, useTab } from './tabs'

/** The screens that open above the tabs, one at a time, each with what it shows. */
export type AppScreen =
  /** Which shelf is listed; none for the whole library. */
  | { overlay: 'library'; shelf?: string }
  | { overlay: 'search'; start?: SearchStart }
  | { overlay: 'player'; target: PlayerTarget }
  | { overlay: 'order'; start: OrderStart }
  | { overlay: 'realm'; worldId: string }
  | { overlay: 'card'; edit: CastMember | NewMember }
  | { overlay: 'voice'; hero?: CastMember }
  /** Asks what the family likes, or what went wrong, and why it is asked now. */
  | { overlay: 'poll'; kind: PollKind; why: PollReason }
  | { overlay: 'account'; how: AccountMode }
  | { overlay: 'settings' | 'chat' | 'likes' | 'who' | 'whatsNew' }

/** Windows that are wide for their height: a tablet, a phone on its side. */
const WIDE = `(min-width: 1024px) and (min-height: 541px), ${PHONE_ASIDE}`

/** The chat can be read, and written in, before the account is there. */
const ACCOUNT_LIMIT_MS = 4_000

/** What the tabs and the overlays share, and the ways from one to another. */
export function useApp() {
  const { current: screen, open, close, swap } = useOverlay<AppScreen>()
  const [tab, selectTab] = useTab()
  const stories = useStories()
  const player = usePlayerNews(stories.library, stories.family.own)
  const showing = useShowing(screen)

  return {
    ...stories,
    player,
    /** What is open above the tabs. */
    screen,
    open,
    close,
    tab,
    selectTab,
    tabs: tabsFor(stories.hasToys),
    /** The tabs stand in a bar at the top, in place of the dock. */
    isWide: useMediaQuery(WIDE),

    openPlayer: (id: string, source?: PlayerSource) =>
      open({ overlay: 'player', target: player.choose(id, source) }),
    /** Opens a story that was ordered in the place of its form; the lists follow. */
    openOrdered({ id }: Pick<OwnStory, 'id'>) {
      swap({ overlay: 'player', target: player.choose(id, 'own') })
      void stories.family.reloadAll()
    },
    openOrder: (start: OrderStart = {}) => open({ overlay: 'order', start }),
    openHeroCard: (edit: CastMember | NewMember) => open({ overlay: 'card', edit }),
    openFamilyVoice: (hero?: CastMember) => open({ overlay: 'voice', hero }),
    openWorld: (worldId: string) => open({ overlay: 'realm', worldId }),
    openLibrary: (shelf?: string) => open({ overlay: 'library', shelf }),
    openSearch: (start?: SearchStart) => open({ overlay: 'search', start }),
    openSettings: () => open({ overlay: 'settings' }),
    /** Opens the chat with the developers, in which a family speaks under an account. */
    async openChat() {
      await inTime(quietly(ensureDeviceAccount), ACCOUNT_LIMIT_MS, undefined)
      if (!showing.aborted) open({ overlay: 'chat' })
    },
    pickWho: () => open({ overlay: 'who' }),
  }
}

export type App = ReturnType<typeof useApp>
