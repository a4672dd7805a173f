/*
 * Wraps the larger screens and one smaller part in lazy loaders, whose import calls sit inside
 * functions, so that loading this module does not load theirs.
 */
import { lazyPart } from '../../../kit/lazyPart'
import { lazyScreen } from '../../../kit/lazyScreen'

/** What Home can do without until it is opened. */
export const Bookshelf = lazyScreen(() => import('../bookshelf/Bookshelf'))
export const PlayTab = lazyScreen(() => import('../play/PlayTab'))
export const WorldTab = lazyScreen(() => import('../heroes/WorldTab'))
export const Coloring = lazyScreen(() => import('../colouring/Coloring'))
export const FamilyWait = lazyScreen(() => import('./FamilyWait'))

export const Player = lazyScreen(() => import('../player/Player'))
export const FirstRun = lazyScreen(() => import('./FirstRun'))
export const Background = lazyScreen(() => import('./Background'))
export const Prompts = lazyScreen(() => import('./Prompts'))
/**
 * Hands over the component itself, taken from a named export, where the screens above hand over
 * their whole module.
 */
export const PollOffer = lazyPart(async () => (await import('../survey/PollInvite')).PollOffer)
