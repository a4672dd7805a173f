/*
 * Gives each screen above the tabs a lazyScreen wrapper around a function that imports its module.
 * The import() calls sit inside those functions, so evaluating this code starts none of them; a
 * static import of any of these screens here would load it at once.
 */
import { lazyScreen } from '../../../kit/lazyScreen'
import type { OrderProps } from '../order/props'

/** What opens above the tabs. A start knows none of it, nor the files that it is made of. */
export const Account = lazyScreen(() => import('../account/Account'))
export const Chat = lazyScreen(() => import('../chat/Chat'))
export const FamilyVoice = lazyScreen(() => import('../voices/FamilyVoice'))
export const HeroCard = lazyScreen(() => import('../heroes/HeroCard'))
export const Library = lazyScreen(() => import('../home/Library'))
export const LikesSheet = lazyScreen(() => import('../home/LikesSheet'))
/**
 * NoFamily is a named export, so it is repacked under default, the key that the loader's result
 * must carry.
 */
export const NoFamily = lazyScreen(async () => ({ default: (await import('./FamilyWait')).NoFamily }))
export const Order = lazyScreen<OrderProps>(() => import('../order/Order'))
export const Poll = lazyScreen(() => import('../survey/Poll'))
export const Search = lazyScreen(() => import('../search/Search'))
export const Settings = lazyScreen(() => import('../settings/Settings'))
export const TaleWorld = lazyScreen(() => import('../world/TaleWorld'))
export const WhatsNewSheet = lazyScreen(() => import('../updates/WhatsNew'))
export const WhoSheet = lazyScreen(() => import('../home/WhoSheet'))
