/** Gives the widget the family's day, whenever it has changed. */

import { setWidgetSnapshot } from '../../../core/platform/widget'
import { dashboardFetchedAt } from '../../../core/request/answers'
import { targetOf } from '../../../core/sync/items'
import { readQueue } from '../../../core/sync/outbox'
import { currentLang } from '../../../core/text/lookup'
import type { Dashboard, FamilyChild } from '../dashboard'
import { type FamilyWork, NoLongerWanted, onFamilyLeft } from '../familyWork'
import { widgetExtras } from '../widget/extras'
import { mamaPayload, swapLabels } from '../widget/mama'
import { getNannyState, nannyLabels, nannyPayload } from '../widget/nanny'
import { notesPayload } from '../widget/notes'
import { pushBabyPhoto, pushBabyPhotos } from '../widget/photos'
import { widgetSnapshot } from '../widget/snapshot'
import { liveActivitiesOn, statusCardLabels } from '../widget/statusCard'
import { planReminders } from './plan'
import type { Family } from './scheduled'
import { readNotifySettings } from './settings'
import { STATUS_CHANNELS } from './status'

/**
 * The snapshot the widget last accepted, as JSON. Leaving the family clears it, so the next
 * family's snapshot is sent even if it reads the same.
 */
let sent: string | undefined
onFamilyLeft(() => {
  sent = undefined
})

/**
 * Builds the snapshot from several parts, sends it if it differs from the last one, and then
 * passes the photos on whether or not it did.
 */
export async function fillWidget(family: Family, work: FamilyWork): Promise<void> {
  const { answer, features, showsName, units, children, userId } = family
  // Time and language are taken once, before the waiting, so that parts built later agree with the
  // earlier ones.
  const now = Date.now()
  const lang = currentLang
  const { nannies, canWatch } = getNannyState()
  const feeding = answer.feedingNow?.id
  const kids = children.length > 0 ? children : answer.baby ? [answer.baby] : []

  const due = planReminders(answer, readNotifySettings(), now).find((planned) => planned.kind === 'due')?.due
  // Each may wait for an answer: together they wait no longer than one of them.
  const [extras, mama, notes] = await Promise.all([
    part('План виджетов:', () => widgetExtras(answer, lang, features, units, now, work)),
    part('Виджет «Мама»:', () => mamaPayload(lang, now, work)),
    part('Виджет «Записки»:', async () => userId && notesPayload(lang, userId, work)),
  ])

  // Order matters: a key in extras replaces the one widgetSnapshot gave. An optional part that
  // failed is undefined and adds no key at all.
  const snapshot = {
    ...widgetSnapshot(answer, lang, {
      sex: answer.baby?.sex ?? 'm',
      due,
      features,
      showName: showsName,
      units,
      feedNowQueued: feeding !== undefined && readQueue().some((item) => targetOf(item) === feeding),
    }),
    ...extras,
    ...(mama && { mama }),
    swap: swapLabels(lang, family.asksPartner),
    nanny: nannyPayload(nannies, canWatch, lang),
    nannyText: nannyLabels(lang),
    ...(notes && { note: notes }),
    ...(liveActivitiesOn() && kids.length > 0 && { card: statusCardLabels(kids, lang, STATUS_CHANNELS) }),
  }
  const text = JSON.stringify(snapshot)
  // The remembered text changes only after the snapshot was accepted, so a refused one is tried
  // again at the next call, even with nothing new in it.
  if (text !== sent && (await work.step(() => setWidgetSnapshot(snapshot, dashboardFetchedAt())))) sent = text
  await pushPhotos(answer, children, work)
}

/** What can't be built is left out; the rest goes on. */
async function part<Part>(complaint: string, build: () => Promise<Part>): Promise<Part | undefined> {
  try {
    // Needs its await: a bare return of the promise would let its failure pass by this catch.
    return await build()
  } catch (error) {
    // This error has to reach the caller. Swallowed here, it would let fillWidget go on with work
    // that is no longer wanted.
    if (error instanceof NoLongerWanted) throw error
    console.error(complaint, error)
    return undefined
  }
}

async function pushPhotos({ baby }: Dashboard, children: readonly FamilyChild[], work: FamilyWork) {
  await pushBabyPhoto(baby?.photoId, work)
  await pushBabyPhotos(children, work)
}
