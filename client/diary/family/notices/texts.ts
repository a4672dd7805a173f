/** What a reminder says. It is read half asleep: the child, the thing, the time. */

import { formatDiary } from '../../../core/platform/clock'
import { durationLabel, verbLabel } from '../../../core/text/labels'
import { isolated } from '../../../core/text/locale'
import { currentLang, intlLocale, textOf } from '../../../core/text/lookup'
import { instantOf, type Time } from '../../rules/records'
import { type DiaryTextKey, diaryPlural, diaryText } from '../../texts'
import type { Dashboard } from '../dashboard'
import { childName, withName } from '../names'
import { lastFed } from './expected'
import type { ChildReminder, PlannedReminder } from './plan'

type Texts = { title: string; body: string }

/**
 * currentLang is read at each call, so a text follows the language in force when a reminder is
 * built, not the one at loading.
 */
const text = (key: DiaryTextKey, values?: Record<string, unknown>) => diaryText(currentLang, key, values)

/** Times are those of the diary. */
export const timeText = (at: number | Time | undefined): string =>
  formatDiary(typeof at === 'number' ? at : instantOf(at), intlLocale, { hour: '2-digit', minute: '2-digit' })

/** Dates are those of the phone. */
const dateText = (at: number): string =>
  new Date(at).toLocaleDateString(intlLocale, { day: 'numeric', month: 'long' })

/**
 * Each kind reads its own fields of the plan; what the plan lacks, such as the child's sex, name
 * or last feeding, comes from the dashboard. The switch has no default, so a new kind needs a case
 * here or nothing is returned for it.
 */
export function reminderTexts(planned: PlannedReminder, answer: Dashboard): Texts {
  switch (planned.kind) {
    case 'sleep':
      return { title: text('hist.sleep'), body: sleepingSince(planned.since, answer.baby?.sex) }
    case 'month': {
      const name = childName(answer.baby)
      const title = diaryPlural(currentLang, 'notify.month', planned.n, { name })
      return { title, body: text('notify.monthBody') }
    }
    case 'stash':
      return {
        title: text('notify.stash'),
        body: text('notify.stashBody', { date: dateText(planned.expires) }),
      }
    case 'clothes': {
      const item = textOf(currentLang, `outfit.i.${planned.item}`)
      return {
        title: text('notify.clothes', { item, size: planned.size }),
        body: text('notify.clothesBody', { date: dateText(planned.until) }),
      }
    }
    case 'bed': {
      // Both durations count from waking: d up to the reminder, w up to bedtime. Woken at 10:00
      // with bed at 12:00, a reminder at 11:45 gives 1 h 45 min and 2 h; one at 12:00 sharp
      // already takes the overdue title, since at >= bed includes the moment itself.
      const { at, bed, woke } = planned
      return {
        title: text(at >= bed ? 'wake.overdue' : 'notify.bed.title'),
        body: text('notify.bed.body', { d: durationLabel(at - woke), w: durationLabel(bed - woke) }),
      }
    }
    case 'diaper':
      return {
        title: text('notify.diaper.title'),
        body: text('notify.diaper.body', { time: timeText(planned.last) }),
      }
    case 'ask':
      return question(planned.what, planned.since, answer)
    case 'feed':
      return feedTexts(planned.target, answer)
    case 'due':
      return dueTexts(planned.due.kind, answer)
  }
}

export const sleepingSince = (at: number | Time, sex: string | undefined): string =>
  text('status.sleeping', { verb: verbLabel(currentLang, sex, 'fellAsleep'), time: timeText(at) })

function question(what: 'sleep' | 'feed' | 'walk', since: number, { baby }: Dashboard): Texts {
  const time = timeText(since)
  if (what === 'sleep') return { title: text('ask.sleep'), body: sleepingSince(since, baby?.sex) }
  if (what === 'feed') return { title: text('ask.feed'), body: text('ask.feedAt', { time }) }
  return { title: text('ask.walk'), body: text('walk.since', { time }) }
}

function feedTexts(target: number | undefined, answer: Dashboard): Texts {
  const last = lastFed(answer)
  const time = last && timeText(last.at)
  // Without a target there is no time to announce: the title is the plain one, and the body tells
  // the last feeding or stays empty.
  if (target === undefined) {
    return { title: text('notify.feed.title'), body: time ? text('notify.feed.body', { time }) : '' }
  }
  const at = timeText(target)
  const body = time ? text('notify.feedSoon.body', { at, time }) : text('notify.feedSoon.at', { at })
  return { title: text('notify.feedSoon.title'), body }
}

function dueTexts(kind: 'weight' | 'height' | 'shot' | 'visit', answer: Dashboard): Texts {
  if (kind === 'weight' || kind === 'height') {
    // A measurement that was never made comes out as NaN here. It must be caught before dateText,
    // which would print it as an invalid date.
    const last = instantOf(kind === 'weight' ? answer.lastWeight?.at : answer.lastHeightAt)
    const body = Number.isNaN(last) ? text('notify.noneYet') : text('notify.lastAt', { date: dateText(last) })
    return { title: text(`notify.${kind}`), body }
  }
  // For a shot, noon is joined to the first ten characters of at. Without an offset that is read
  // as the phone's local time, so the day stays the same in any zone: 2026-03-08T23:30Z stays 8
  // March, where the full instant would already be 9 March in Berlin.
  const { label, at = '' } = answer.nextCare ?? {}
  // A vaccination has a day; its time says nothing.
  const due = kind === 'shot' ? new Date(`${at.slice(0, 10)}T12:00`).getTime() : instantOf(at)
  // The filter drops a missing label together with its separator, so the date then stands alone.
  return {
    title: text(`notify.${kind}`),
    body: [label && isolated(label), dateText(due)].filter(Boolean).join(' · '),
  }
}

export function reminderTitleBody({ planned, answer, name }: ChildReminder): Texts {
  const texts = reminderTexts(planned, answer)
  // A birthday names its child by itself.
  return planned.kind === 'month' ? texts : { ...texts, title: withName(name, texts.title) }
}
