/** What comes after the open story, in the book and under the night light. */

import { useState } from 'preact/hooks'
import type { Story } from '../../../../shared/stories/records'
import type { Continuation } from './book/props'
import { useEvening } from './evening'
import type { PlayerProps } from './props'
import { nightCard, type OpenStory, storyCard } from './upNext'
import { continuationOf, waitForWorld } from './versions'

type Situation = {
  kid: boolean
  nightLight: boolean
  ended: boolean
  /** Called before another story opens. */
  onLeave: () => void
}

export function useContinuation(player: PlayerProps, story: Story, situation: Situation) {
  const { tales = [], aliases, onOpen, onWorld, onContinue } = player
  const { kid, nightLight, ended, onLeave } = situation
  // Set through the returned onFin; either this or ended reaches useEvening as isAtEnd.
  const [isEndShown, setEndShown] = useState(false)
  const { evening, bookGoesOn, lightGoesOn, choice } = useEvening({
    story,
    tales,
    aliases,
    kid,
    isAtEnd: isEndShown || ended,
    nightLight,
    canOpen: Boolean(onOpen),
  })

  // Leaves the open story first, then opens the next one. A tap with both kid and nightLight off
  // passes no options, while an automatic change, kid or nightLight asks for autoPlay. With kid on
  // and nightLight off, a tap sends { autoPlay: true, kid: true }.
  const open: OpenStory = (id, title, isAutomatic) => {
    onLeave()
    if (!isAutomatic && !kid && !nightLight) onOpen?.(id, title)
    else onOpen?.(id, title, { autoPlay: true, ...(kid && { kid }), ...(nightLight && { light: true }) })
  }
  const openPart = (id: string, isAutomatic: boolean) => {
    // An id that is not among the parts still opens, under the title of the present story.
    const part = story.series?.parts.find((one) => one.id === id)
    open(id, part?.title ?? story.title, isAutomatic)
  }
  const { world } = story
  // Holds a falsy value when the story has no series or nothing can open it, and the && chains
  // below then hand that value to the book instead of a handler.
  const isInSeries = story.series && onOpen
  const inBook: Continuation = {
    after: onOpen ? storyCard(evening, open) : null,
    autoNext: bookGoesOn,
    enough: evening.enough ?? null,
    evening: choice,
    onPart: isInSeries && ((id) => openPart(id, false)),
    onAutoPart: isInSeries && ((id) => openPart(id, true)),
    onWorld: world && onWorld && (() => onWorld(world.id)),
    onWait: world && onWorld && ((on) => waitForWorld(world.id, on, story.lang)),
    onNext: continuationOf(story, evening.nextPart !== undefined, onContinue),
  }
  return {
    inBook,
    underLight: { after: onOpen ? nightCard(story, evening, open) : null, autoNext: lightGoesOn },
    isNextPlanned: evening.isNextPlanned,
    isEndShown,
    onFin: setEndShown,
  }
}
