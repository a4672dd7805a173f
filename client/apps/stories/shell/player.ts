/*
 * Keeps the story open in the player as state and reports what happens to it. A story somebody
 * picks goes through choose, which resolves the language version, sends the usage events, puts the
 * opened mark and sets the target. moveOn only sets the target, and noteEnd reports the end
 * without touching it.
 */
import { useCallback, useState } from 'preact/hooks'
import type { OwnStory, StoryLibrary } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { dailyVisit, firstActionEvent, orderEvent } from '../../../core/reports/usage'
import { getToken } from '../../../core/session/token'
import { putMark } from '../content/client'
import { bookVersion } from '../content/langs'
import type { CarryOver, PlayerSource } from '../player/inputs'

export type PlayerTarget = CarryOver & { id: string; source: PlayerSource }

type Shown = { library: StoryLibrary | undefined; own: OwnStory[] }

/** Which story is open in the player, and what is told about it. */
export function usePlayerTarget({ library, own }: Shown) {
  const [target, setTarget] = useState<PlayerTarget>()
  const isOwn = useCallback((id: string) => own.some((story) => story.id === id), [own])

  /** Takes the version in the language this family chose for the book. */
  const choose = (wantedId: string, wantedSource: PlayerSource = 'home') => {
    const id = bookVersion(wantedId) ?? wantedId
    const isOfDay = id === library?.ofDay
    if (isOfDay) dailyVisit()
    firstActionEvent('open')
    noteMark(id, { opened: true })
    // Only the source 'home' is narrowed: an own story picked there becomes 'own', but 'daily' if
    // it is also the story of the day.
    setTarget({ id, source: wantedSource === 'home' ? homeSource(isOfDay, isOwn(id)) : wantedSource })
  }

  const moveOn = (id: string, carryOver: CarryOver = {}) => setTarget({ id, source: 'after', ...carryOver })

  const noteEnd = (id: string) => {
    firstActionEvent('end')
    if (isOwn(id)) orderEvent('end')
    noteMark(id, { ended: true })
  }

  return { target, choose, moveOn, noteEnd }
}

function homeSource(isOfDay: boolean, isOwn: boolean): PlayerSource {
  if (isOfDay) return 'daily'
  return isOwn ? 'own' : 'home'
}

function noteMark(id: string, fields: { opened?: true; ended?: true }) {
  // Nothing waits for the mark, and without a token none is sent.
  if (getToken()) void quietly(() => putMark(id, fields))
}
