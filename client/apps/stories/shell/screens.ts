import { lazyPart } from '../../../kit/lazyPart'
import { lazyScreen } from '../../../kit/lazyScreen'
import type { OrderProps } from '../order/props'

/** Everything that Home can do without until it is opened. */
export const Bookshelf = lazyScreen(() => import('../bookshelf/Bookshelf'))
export const PlayTab = lazyScreen(() => import('../play/PlayTab'))
export const WorldTab = lazyScreen(() => import('../world/WorldTab'))

export const Player = lazyScreen(() => import('../player/Player'))
export const Library = lazyScreen(() => import('../home/Library'))
export const WhoSheet = lazyScreen(() => import('../home/WhoSheet'))
export const LikesSheet = lazyScreen(() => import('../home/LikesSheet'))
export const Search = lazyScreen(() => import('../search/Search'))
export const Welcome = lazyScreen(() => import('../welcome/Welcome'))
export const Settings = lazyScreen(() => import('../settings/Settings'))
export const Account = lazyScreen(() => import('../account/Account'))
export const Chat = lazyScreen(() => import('../chat/Chat'))
export const WhatsNewSheet = lazyScreen(() => import('./WhatsNew'))
export const Background = lazyScreen(() => import('./Background'))
export const Prompts = lazyScreen(() => import('./Prompts'))
export const Poll = lazyScreen(() => import('../survey/Poll'))
export const PollOffer = lazyPart(async () => (await import('../survey/PollInvite')).PollOffer)
export const Coloring = lazyScreen(() => import('../colouring/Coloring'))

export const FamilyWait = lazyScreen(() => import('./FamilyWait'))
export const NoFamily = lazyScreen(async () => ({ default: (await import('./FamilyWait')).NoFamily }))

export const Order = lazyScreen<OrderProps>(() => import('../order/Order'))
export const HeroCard = lazyScreen(() => import('../heroes/HeroCard'))
export const FamilyVoice = lazyScreen(() => import('../voices/FamilyVoice'))
export const TaleWorld = lazyScreen(() => import('../world/TaleWorld'))
