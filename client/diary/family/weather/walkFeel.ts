/** After a walk for which a parent had looked up what to wear, the app asks how warm the child was. */

import { localDayKey } from '../../../core/platform/localDay'
import { DAY_MS, MINUTE_MS } from '../../../core/platform/spans'
import { safeGet, safeSet } from '../../../core/platform/storage'
import { createNotifier } from '../../../core/platform/store'
import { clampDuration } from '../../rules/marks'
import { instantOf } from '../../rules/records'
import { walkPrefs } from './advice'
import { feelOf } from './card'
import { currentWeather } from './readings'

const ASK = 'nuvika.walkFeel.ask'

type Walk = { id: string; at: string }

/** Tells that there is a question, or that it was answered. */
export const walkFeelQuestion = createNotifier()

export function askWalkFeel(walk: Walk, babyId: string | null | undefined, end: number): void {
  if (!babyId || !outfitSeenRecently(end)) return
  const weather = currentWeather()
  const question = {
    walkId: walk.id,
    babyId,
    end,
    durMin: Math.round((end - instantOf(walk.at)) / MINUTE_MS),
    feel: weather ? Math.round(feelOf(weather) * 10) / 10 : null,
    act: walkPrefs(babyId).act ?? null,
  }
  safeSet(ASK, JSON.stringify(question))
  walkFeelQuestion.notify()
}

export function outfitSeenRecently(now: number): boolean {
  const seen = Number(safeGet('nuvika.outfit.seenAt'))
  const isRecent = seen > 0 && now - seen <= DAY_MS && seen - now <= MINUTE_MS
  return isRecent || safeGet('nuvika.funnel.outfit-open') === localDayKey(new Date(now))
}

/** How long a walk lasted that was ended on the lock screen. */
export const walkDuration = ({ at }: Walk, end: number): number => clampDuration(instantOf(at), end)
