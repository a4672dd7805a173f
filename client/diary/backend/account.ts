/** The family's account while the diary lives on this device alone: who keeps it, and how they like their screens. */

import * as z from 'zod/mini'
import { LANGUAGES } from '../../../shared/i18n/languages'
import { newUuid } from '../../core/platform/app'
import { deviceLangs } from '../../core/platform/device'
import { quietly } from '../../core/platform/jobs'
import { isRecord, textFieldsOf } from '../../core/platform/outside'
import { defaultUnits, isUnitSystem } from '../../core/platform/units'
import { chatUnread } from '../../core/session/chatCredential'
import { getMode, setMode } from '../../core/session/modes'
import { withScenePick } from '../../core/session/scene'
import { LOCAL_TOKEN } from '../../core/session/token'
import { isCloudOwner } from '../../core/storage/diary'
import { currentLang } from '../../core/text/catalogue'
import {
  isSyncedPrefKey,
  mergeSyncedPrefs,
  PREF_VALUE_MAX,
  SYNCED_PREFS_MAX,
} from '../../core/theme/prefKeys'
import { restoreBackup } from '../backups/restore'
import { MILK_KINDS } from '../rules/feedings'
import { FAMILY_ROLES, isTileSize } from '../rules/profile'
import { list, storedId, text, whole } from '../schemas/fields'
import { diaryText } from '../texts'
import { babiesOf, type LocalUser, localSpace, localUser } from './baby'
import { jsonResponse, type LocalRequest, Refusal, registerHandler, registerTeller } from './router'
import { done, told } from './rows'

// Can be called again without harm: when user and space both exist it only answers. If just one of
// them is there, that one is kept and the other is created.
registerTeller('POST', 'auth/device', async ({ diary }) => {
  // What an account has left here is not this diary's.
  if (!(await restoreBackup(diary)) && (await isCloudOwner(diary.meta))) diary.wipe()
  // Read only after the restoring and wiping above, or the user of an earlier account could be
  // taken for this diary's own.
  const known = await localUser(diary)
  const space = await localSpace(diary)
  if (known && space) return jsonResponse({ token: LOCAL_TOKEN, userId: known.id })

  const user: LocalUser = known ?? {
    id: newUuid(),
    name: diaryText(currentLang, 'user.default'),
    units: defaultUnits(deviceLangs()),
    lang: currentLang,
  }
  diary.setMeta('user', user)
  diary.setMeta('owner', 'local')
  diary.setMeta('space', space ?? { id: newUuid(), features: {}, feedFrom: 'end' })
  diary.afterwards(() => setMode('local'))
  diary.afterwards(() => void quietly(() => navigator.storage.persist()))
  return jsonResponse({ token: LOCAL_TOKEN, userId: user.id })
})

/**
 * A stored value outside this list is answered as "wake".
 */
const DAY_WAYS = ['wake', 'up', 'cal'] as const
export const BOTTLE_MILKS = [...MILK_KINDS, 'both'] as const
export const dayWay = z.enum(DAY_WAYS)

registerHandler('GET', 'me', async ({ diary }) => {
  const user = await localUser(diary)
  const space = await localSpace(diary)
  // In local mode a diary whose owner begins with "cloud:" is refused like an empty one, even if
  // it holds a user and a space. The owner is turned into text first, so a missing one simply
  // doesn't match.
  const isMirror = getMode() === 'local' && String(await diary.meta('owner')).startsWith('cloud:')
  if (!user || !space || isMirror) throw new Refusal(401, 'err.auth')
  // Fields never set become null here, because undefined ones would vanish from the JSON.
  const {
    id,
    name,
    photoId = null,
    kin = null,
    kinLabel = null,
    units,
    lang,
    home = null,
    homeWide = null,
  } = user
  // An automatic layout is told only while there is no chosen one for the same width. What needs a
  // server, such as e-mail or a partner, has fixed values.
  return jsonResponse({
    user: { id, name, photoUrl: null, photoId, email: null, loginEmail: null, social: [] },
    spaceId: space.id,
    role: 'owner',
    writeUntil: null,
    kin,
    kinLabel,
    babies: await babiesOf(diary),
    features: space.features ?? {},
    dayWay: DAY_WAYS.find((way) => way === space.dayWay) ?? 'wake',
    feedFrom: space.feedFrom === 'end' ? 'end' : 'start',
    bottleMilk: BOTTLE_MILKS.find((milk) => milk === space.bottleMilk) ?? null,
    pause: space.pause ?? null,
    tare: space.tare ?? {},
    shared: false,
    partner: false,
    units,
    lang,
    push: { feed: false, sleep: false, sound: false, join: true },
    home,
    homeWide,
    homeAuto: home ? null : (user.homeAuto ?? null),
    homeAutoWide: homeWide ? null : (user.homeAutoWide ?? null),
    homeMine: user.homeMine ?? null,
    homePreset: user.homePreset ?? null,
    homeMineWide: user.homeMineWide ?? null,
    homePresetWide: user.homePresetWide ?? null,
    scene: user.scene ?? {},
    shelf: user.shelf ?? null,
    menuOff: user.menuOff ?? [],
    prefs: user.prefs ?? null,
    mail: chatUnread(),
    review: null,
    surveyed: true,
  })
})

// ---- What the user decides ----

/** A screen of tiles, in a grid of so many columns. */
const layout = (columns: number) => {
  const blockId = z.string().check(z.regex(/^[a-z]{1,24}$/i))
  // Columns count from 0, so x may reach 5 in a grid of six and 11 in a grid of twelve.
  return z.object({
    blocks: list(
      z.object({
        id: blockId,
        size: z.string().check(z.refine(isTileSize)),
        x: z.optional(whole(0, columns - 1)),
        y: z.optional(whole(0, 200)),
        dock: z.optional(z.boolean()),
      }),
      40,
    ),
    hidden: list(blockId, 40),
    sceneSize: z.optional(z.enum(['m', 's'])),
    blockViews: z.optional(
      z
        .record(blockId, z.string().check(z.regex(/^[a-z]{1,20}$/)))
        .check(z.refine((views) => Object.keys(views).length <= 20)),
    ),
  })
}
const phoneLayout = layout(6)
const wideLayout = layout(12)

/**
 * The home field must be sent, though it may be null, while the other two can be left out.
 */
const screen = (shape: typeof phoneLayout) =>
  z.object({ home: z.nullable(shape), mine: z.nullish(shape), preset: z.nullish(shape) })

const percent = z.number().check(z.minimum(0), z.maximum(100))
const frame = z.tuple([percent, percent, z.number().check(z.minimum(1), z.maximum(4))])
const scenePick = z.object({
  use: z.enum(['auto', 'look', 'photo']),
  look: z.optional(z.string().check(z.regex(/^[a-z\d.-]{1,64}$/))),
  photo: z.optional(storedId),
  frame: z.optional(frame),
  sleep: z.optional(storedId),
  sleepFrame: z.optional(frame),
})

/**
 * Null is allowed as a value because it asks for the removal of that preference. The limit here
 * counts the keys of one change; merging limits the total that is kept.
 */
const prefs = z.record(z.string(), z.nullable(z.string().check(z.maxLength(PREF_VALUE_MAX)))).check(
  z.refine((all) => Object.keys(all).every(isSyncedPrefKey), 'err.badPrefKey'),
  z.refine((all) => Object.keys(all).length <= SYNCED_PREFS_MAX, 'err.tooManyPrefs'),
)

/**
 * An empty edit is refused, but null counts as a value, so clearing the role alone is a valid
 * edit.
 */
const profile = z
  .object({
    name: z.optional(text(1, 40)),
    kin: z.nullish(z.enum(FAMILY_ROLES)),
    kinLabel: z.nullish(text(0, 40)),
  })
  .check(z.refine((edit) => Object.values(edit).some((value) => value !== undefined), 'err.nothingToEdit'))

type Change = Record<string, unknown>

/** Registers an edit of the user; `change` tells which fields get which value. */
function registerUserEdit<Schema extends z.core.$ZodType>(
  path: string,
  schema: Schema,
  change: (edit: z.infer<Schema>, user: LocalUser) => Change,
) {
  // The change is laid over the whole stored user, so fields that it doesn't return survive.
  // Parsing happens before anything is set, so a body that fails its schema leaves the user as it
  // was.
  registerHandler('PATCH', `me/${path}`, async ({ body, diary }: LocalRequest) => {
    const user = await localUser(diary)
    if (!user) throw new Refusal(401, 'err.auth')
    diary.setMeta('user', { ...user, ...told(change(z.parse(schema, body), user)) })
    return done()
  })
}

registerUserEdit('lang', z.object({ lang: z.enum(LANGUAGES) }), (edit) => edit)
registerUserEdit('units', z.object({ units: z.string().check(z.refine(isUnitSystem)) }), (edit) => edit)

registerUserEdit('profile', profile, ({ name, kin, kinLabel }, user) => {
  // Undefined means untouched and null means cleared. If the stored role is "other" with a label
  // and only the role "mom" arrives, the old label is carried to the last line and dropped there.
  // An empty label also ends as null.
  const role = kin === undefined ? user.kin : kin
  const label = kinLabel === undefined ? user.kinLabel : kinLabel
  // Only somebody who is none of those we know has a word of their own.
  return { name, kin: role ?? null, kinLabel: role === 'other' ? label || null : null }
})

// Choosing a layout discards the automatic one. A null home spreads nothing there, so the
// automatic layout is left alone.
registerUserEdit('home', screen(phoneLayout), ({ home, mine, preset }) => ({
  home,
  ...(home && { homeAuto: null }),
  homeMine: mine,
  homePreset: preset,
}))
registerUserEdit('home-wide', screen(wideLayout), ({ home, mine, preset }) => ({
  homeWide: home,
  ...(home && { homeAutoWide: null }),
  homeMineWide: mine,
  homePresetWide: preset,
}))
// An automatic layout never replaces a chosen one: it is passed over in silence and the request
// still succeeds. Phone and wide screen are judged separately, so one of them can be taken and the
// other ignored.
registerUserEdit(
  'home-auto',
  z.object({ home: z.nullish(phoneLayout), wide: z.nullish(wideLayout) }),
  ({ home, wide }, user) => ({
    ...(!user.home && { homeAuto: home }),
    ...(!user.homeWide && { homeAutoWide: wide }),
  }),
)

// Scenes are kept by child, so the stored ones are passed along with the new pick; anything stored
// that is not a record counts as none.
registerUserEdit(
  'scene',
  z.object({ babyId: storedId, pick: z.nullable(scenePick) }),
  ({ babyId, pick }, { scene }) => ({
    scene: withScenePick(isRecord(scene) ? scene : undefined, babyId, pick),
  }),
)
registerUserEdit(
  'shelf',
  z.object({ shelf: z.nullable(list(z.string().check(z.regex(/^[a-z]{1,24}$/)), 32)) }),
  (edit) => edit,
)
// Unlike the shelf, this list can't be null; an empty one turns everything back on.
registerUserEdit(
  'menu-off',
  z.object({ menuOff: list(z.string().check(z.regex(/^[a-z][a-z-]{0,23}$/)), 32) }),
  (edit) => edit,
)
// Merged, not replaced: with spoon and milk stored, a change of milk to null leaves the spoon.
// Past the limit the earliest entries drop out, and a key that is set again keeps its old place in
// that order.
registerUserEdit('prefs', z.object({ prefs }), (edit, user) => ({
  prefs: mergeSyncedPrefs(textFieldsOf(user.prefs), edit.prefs),
}))
