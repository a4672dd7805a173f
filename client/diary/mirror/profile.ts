/** What the profile tells the copy: whose diary it is, its children and its settings. */

import { deviceLangs } from '../../core/platform/device'
import { listOf, recordOf } from '../../core/platform/outside'
import { defaultUnits } from '../../core/platform/units'
import { getToken, isSameAccount, newestSession } from '../../core/session/token'
import { diaryOwner, keepInMirror, MIRROR_TOKEN, meta, wipeMirror } from '../../core/storage/diary'
import { pathOf } from '../../core/sync/items'
import { keepQueuedBabies } from '../../core/sync/queuedBabies'
import { type Diary, type DiaryStore, diaryOnDevice, withDraft } from '../backend/draft'
import { runSerialized } from '../backend/router'
import { replayQueued } from './copy'

const SPACE_SETTINGS = ['dayWay', 'feedFrom', 'bottleMilk', 'tare', 'pause']
/** The other records that name the session they belong to. */
const WITH_TOKEN = ['mirror.snapshot', 'sync.cursor']

/** When the newest profile was asked for that this run has kept. */
let newestAt = 0

/** Keeps a profile that this session has asked for at a time of the steady clock. */
export async function mirrorMe(session: string, profile: unknown, askedAt: number): Promise<void> {
  const me = recordOf(profile)
  const { spaceId } = me
  if (typeof spaceId !== 'string') return
  const isTheirs = () => isSameAccount(getToken(), session)
  /** The copy is made here, so it may also be nobody's yet. */
  const store: DiaryStore = {
    ...diaryOnDevice,
    keep: (changes) =>
      keepInMirror(changes, (token) => isTheirs() && (token === null || isSameAccount(token, session))),
  }
  await runSerialized(async () => {
    if (!isTheirs() || askedAt < newestAt) return
    if (me.hostExpired || (await isOfAnother(session, spaceId))) await wipeMirror()
    await withDraft(store, (diary) => writeProfile(diary, session, me, spaceId, askedAt))
    newestAt = askedAt
  })
  // A setting that waits to be sent must not jump back.
  await replayQueued(
    session,
    ({ method, path }) => method === 'PATCH' && /^\/(me|space|babies)\/[^/]+$/.test(pathOf(path)),
  )
}

async function isOfAnother(session: string, spaceId: string): Promise<boolean> {
  if ((await diaryOwner()) === 'local') return true
  const space = recordOf(await meta('space'))
  const token = await meta(MIRROR_TOKEN)
  return (
    (space.id !== undefined && space.id !== spaceId) || (token !== null && !isSameAccount(token, session))
  )
}

async function writeProfile(
  diary: Diary,
  session: string,
  me: Record<string, unknown>,
  spaceId: string,
  askedAt: number,
) {
  const { features = {}, lang, kin = null, kinLabel = null } = me
  const { id, name, photoId = null } = recordOf(me.user)
  const settings = SPACE_SETTINGS.filter((name) => me[name] != null).map((name) => [name, me[name]])
  diary.setMeta('owner', `cloud:${spaceId}`)
  diary.setMeta('space', { id: spaceId, features, ...Object.fromEntries(settings) })
  diary.setMeta('user', {
    id,
    name,
    units: me.units ?? defaultUnits(deviceLangs()),
    lang,
    photoId,
    kin,
    kinLabel,
  })
  diary.setMeta('babies', listOf(recordOf(keepQueuedBabies(me, askedAt)).babies))
  diary.setMeta('mirror.me', me)

  const token = newestSession(session)
  diary.setMeta(MIRROR_TOKEN, token)
  for (const key of WITH_TOKEN) {
    const known = await diary.meta(key)
    if (known) diary.setMeta(key, { ...recordOf(known), token })
  }
}
