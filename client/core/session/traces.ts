/**
 * All that the app keeps on a device, and whose it is. Whoever signs out, deletes the account or makes room for another
 * one clears away by this list what is the family's; a test fails for whatever is missing here.
 * A name with a `*` at its end stands for all that begin like it.
 */

import { pageStore } from '../platform/storage'
import { SYNCED_PREF_KEYS } from '../theme/prefKeys'
import { IDENTITY_KEYS } from './record'

/** The profile, and for which of its children the family writes: goes with each session, however that ended. */
export const PROFILE_KEYS = ['nuvika.me', 'nuvika.baby', 'nuvika.writeTo', 'nuvika.both'] as const

/** What names a child, its medicines, or something that waits to go into the diary: goes with each session, too. */
export const REMINDER_KEYS = [
  'nuvika.woke.at',
  'nuvika.woke.kids',
  'nuvika.walkBack.at',
  'nuvika.walkFeel.ask',
  'nuvika.askSnooze',
  'nuvika.clothesSoon',
  'nuvika.notify.feedPin',
  'nuvika.notify.bedPin',
  'nuvika.notify.snooze',
  'nuvika.notify.dose',
  'nuvika.notify.dose.on',
  'nuvika.self.meds',
  'nuvika.remind.quiet',
  'nuvika.dadNudgeState',
  'nuvika.upright',
  'nuvika.members',
  'nuvika.assistant.feed',
  'nuvika.varu.last',
] as const

/** Its stories and heroes, whom it is, and what the developers were to hear of it: goes when the family leaves. */
export const FAMILY_KEYS = [
  'stories.*',
  'st.poll.*',
  'st.finishedStories',
  // Each names an address, an account, or sounds that the family has recorded.
  'nuvika.emailCooldown',
  'nuvika.prefsSynced',
  'nuvika.diagnostics',
  'nuvika.sounds.own',
  'nuvika.sounds.cloudOwn',
  'nuvika.sounds.owner',
] as const

/**
 * How a family likes its evening, and the sounds that nobody else has. Whom the service has signed out finds it again
 * after the next sign-in; only who leaves by itself takes it along.
 */
export const CHOICE_KEYS = [
  'nuvika.sounds.*',
  'stories.acctAsked',
  'stories.autoNext.*',
  'stories.big',
  'stories.daily*',
  'stories.dim',
  'stories.hinted',
  'stories.ink',
  'stories.installId',
  'stories.langs',
  'stories.light*',
  'stories.likesAsked',
  'stories.noise',
  'stories.remind',
  'stories.signedOut',
  'stories.slowPrompt*',
  'stories.speed',
  'stories.toys',
  'stories.videoQuality',
  'stories.viewMode',
  'stories.welDone',
  'stories.welcomed',
] as const

/** Where the family lives and what suits its children: goes with the copy of an account's diary. */
export const DIARY_KEYS = [
  'nuvika.dash',
  'nuvika.feedingMode:*',
  'nuvika.lastMl:*',
  'nuvika.medsHidden.*',
  'nuvika.outfit.*',
  'nuvika.places',
  'nuvika.weather.now',
  'nuvika.weather.place.*',
] as const

/** What others clear away at a sign-out: the session's own record, the queue, and each room what it keeps at hand. */
const CLEARED_ELSEWHERE = [
  ...IDENTITY_KEYS,
  'nuvika:queue*',
  'nuvika:photos*',
  'nuvika.cache:*',
  'nuvika.chat.unread',
  'nuvika.pause',
  'nuvika.shared',
]

/** Stays: it is about this device, and the next family learns nothing from it. */
const PHONE_KEYS = [
  // How the app looks and sounds here, and when which reminders may ring.
  ...SYNCED_PREF_KEYS,
  'nuvika.dadNudge',
  'nuvika.lang',
  'nuvika.lock.activity',
  'nuvika.notify.*',
  'nuvika.sounds.*',
  'nuvika.textScale',
  'nuvika.uprightKind',
  // What it was asked, told and offered.
  'nuvika.ads',
  'nuvika.adEv.*',
  'nuvika.chat.pushAsked',
  'nuvika.firstOpen',
  'nuvika.flags*',
  'nuvika.funnel.*',
  'nuvika.install',
  'nuvika.review*',
  'nuvika.splashSeen',
  'nuvika.upd.seen',
  'nuvika.update-offer.seen',
  'st.whatsNew.*',
  // Copies of a diary that lives on this phone alone, and that no sign-out takes away.
  'nuvika.backup*',
  'nuvika.cloudBackup*',
  // What was looked for in the library last.
  'fenwyn.searches',
  // The phone's own book-keeping.
  'apiHost',
  'nuvika.ota.*',
  'nuvika.pushToken',
  'nuvika.queue.marked',
  'nuvika.sync.redo*',
  'nuvika.unsaved',
  'nuvika.wvGate*',
  'pemra.utm',
  // That somebody has left, or is about to; and the accounts that this phone must offer to nobody any more.
  'nuvika.leaving',
  'nuvika.left',
  'nuvika.refused',
  'nuvika.signedOut',
]

/** Databases of the page and folders of files; the rooms that fill them empty them, too. */
const PLACES = {
  family: [
    // Pictures and voices of stories, and what was painted, recorded or written and isn't sent yet.
    'stories-art',
    'nuvika-drawings',
    'nuvika-voices',
    'nuvika-queue',
    'photos',
    'prints',
    'videos',
    'vcache',
    // What was handed to other apps.
    'shared',
    // Those that the family has recorded; the ones of the shelf stay.
    'sounds',
  ],
  /** A copy of the account's goes, a diary that lives on this phone alone stays. */
  diary: ['nuvika', 'backup'],
}

const isMeant = (key: string, name: string) =>
  name.endsWith('*') ? key.startsWith(name.slice(0, -1)) : key === name
const isAmong = (key: string, names: readonly string[]) => names.some((name) => isMeant(key, name))

/** Whether somebody has thought of what becomes of it at a sign-out. */
export const isListed = (name: string) =>
  [
    PROFILE_KEYS,
    REMINDER_KEYS,
    FAMILY_KEYS,
    DIARY_KEYS,
    CLEARED_ELSEWHERE,
    PHONE_KEYS,
    PLACES.family,
    PLACES.diary,
  ].some((names) => isAmong(name, names))

/** Removes these keys from page storage. */
export function forgetKeys(names: readonly string[], except: readonly string[] = []): void {
  for (const key of pageStore.keys('')) {
    if (isAmong(key, names) && !isAmong(key, except)) pageStore.removeItem(key)
  }
}
