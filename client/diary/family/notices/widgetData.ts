/** Gives the widget the family's day, whenever it has changed. */

import { setWidgetSnapshot } from '../../../core/platform/widget'
import { dashboardFetchedAt } from '../../../core/request/answers'
import { targetOf } from '../../../core/sync/items'
import { readQueue } from '../../../core/sync/outbox'
import { currentLang } from '../../../core/text/lookup'
import type { Dashboard, FamilyChild } from '../dashboard'
import { FamilyLeft, type FamilyWork, onFamilyLeft } from '../familyWork'
import type { DueCheck } from '../growth/checks'
import { widgetExtras } from '../widget/extras'
import { mamaPayload, swapLabels } from '../widget/mama'
import { getNannyState, nannyLabels, nannyPayload } from '../widget/nanny'
import { notesPayload } from '../widget/notes'
import { pushBabyPhoto, pushBabyPhotos } from '../widget/photos'
import { widgetSnapshot } from '../widget/snapshot'
import { liveActivitiesOn, statusCardLabels } from '../widget/statusCard'
import type { Family } from './scheduled'
import { STATUS_CHANNELS } from './status'

let sent: string | undefined
onFamilyLeft(() => {
  sent = undefined
})

export async function fillWidget(family: Family, due: DueCheck | undefined, work: FamilyWork): Promise<void> {
  const { answer, features, showsName, units, children, userId } = family
  const lang = currentLang
  const { nannies, canWatch } = getNannyState()
  const feeding = answer.feedingNow?.id
  const kids = children.length > 0 ? children : answer.baby ? [answer.baby] : []

  const snapshot = {
    ...widgetSnapshot(answer, lang, {
      sex: answer.baby?.sex ?? 'm',
      due,
      features,
      showName: showsName,
      units,
      feedNowQueued: feeding !== undefined && readQueue().some((item) => targetOf(item) === feeding),
    }),
    ...(await part('План виджетов:', () => widgetExtras(answer, lang, features, units, Date.now(), work))),
    ...(await card('mama', 'Виджет «Мама»:', () => mamaPayload(lang, Date.now(), work))),
    swap: swapLabels(lang, family.asksPartner),
    nanny: nannyPayload(nannies, canWatch, lang),
    nannyText: nannyLabels(lang),
    ...(userId && (await card('note', 'Виджет «Записки»:', () => notesPayload(lang, userId, work)))),
    ...(liveActivitiesOn() && kids.length > 0 && { card: statusCardLabels(kids, lang, STATUS_CHANNELS) }),
  }
  const text = JSON.stringify(snapshot)
  if (text !== sent && (await work.step(() => setWidgetSnapshot(snapshot, dashboardFetchedAt())))) sent = text
  await pushPhotos(answer, children, work)
}

/** What can't be built is left out; the rest goes on. */
async function part<Part>(complaint: string, build: () => Promise<Part>): Promise<Part | undefined> {
  try {
    return await build()
  } catch (error) {
    if (error instanceof FamilyLeft) throw error
    console.error(complaint, error)
    return undefined
  }
}

async function card(name: string, complaint: string, build: () => Promise<unknown>): Promise<object> {
  const built = await part(complaint, build)
  return built === undefined ? {} : { [name]: built }
}

async function pushPhotos({ baby }: Dashboard, children: readonly FamilyChild[], work: FamilyWork) {
  await pushBabyPhoto(baby?.photoId, work)
  await pushBabyPhotos(children, work)
}
