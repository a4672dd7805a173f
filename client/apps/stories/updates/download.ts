/*
 * Gets a release onto the device through the updater and answers the id of its bundle. A bundle
 * already there is reused; otherwise the changed files are tried from each CDN and then the
 * origin, and the whole archive comes last. Stored marks remember a running download and the
 * failures of each release across page loads.
 */
import { Updater } from '../../../core/platform/native/updater'
import { isRecent } from '../../../core/platform/spans'
import { apiUrl, hostNameOf } from '../../../core/request/hosts'
import { fetchFileList, type ReleaseFile } from './manifest'
import { downloading, failedReleases, tries } from './memory'
import type { Offer } from './service'

const CDN_LIST_TIMEOUT_MS = 15_000
const ORIGIN_LIST_TIMEOUT_MS = 30_000
const MAX_TRIES = 3
/**
 * Six hours in milliseconds.
 */
const CUT_OFF_MS = 21_600_000

/** Answers the updater's id of the release's bundle; nothing while an earlier download may still count. */
export async function downloadRelease(offer: Offer, now = Date.now()): Promise<string | undefined> {
  // The updater only checks signatures when it has a key.
  if (!updateKey) return undefined
  const { bundles } = await Updater.list()
  const ready = bundles.find(
    ({ version, status }) => version === offer.id && (status === 'success' || status === 'pending'),
  )
  if (ready) return ready.id
  const cutOff = downloading.get()
  // A mark is still here when the page ended in the middle of a download. It holds back the same
  // release only; another one may start at once.
  if (cutOff?.release === offer.id && isRecent(cutOff.at, CUT_OFF_MS, now)) return undefined

  downloading.set({ release: offer.id, at: now })
  try {
    return (await downloadChangedFiles(offer)) ?? (await downloadBundle(offer))
  } catch (error) {
    // Failures are counted for each release, and the third puts it on the failed list. The caller
    // gets the error every time. A failed file list alone doesn't count, as the archive is tried
    // after it.
    const count = Number(tries.get()?.[offer.id] ?? 0) + 1
    tries.set({ ...tries.get(), [offer.id]: count })
    if (count >= MAX_TRIES) failedReleases.add(offer.id)
    throw error
  } finally {
    // Clears the mark after success and failure alike, so only a download that was cut off leaves
    // one.
    downloading.clear()
  }
}

/** Only the files that differ, from the first source that has them all. */
async function downloadChangedFiles(offer: Offer): Promise<string | undefined> {
  if (!offer.manifest) return undefined
  for (const cdn of offer.cdns) {
    try {
      const listUrl = `${cdn.replace(/\/+$/, '')}/api${offer.manifest}`
      const signal = AbortSignal.timeout(CDN_LIST_TIMEOUT_MS)
      // The await matters: a bare returned promise would reject outside this try, and the next
      // source would never get its turn.
      return await downloadBundle(
        offer,
        await fetchFileList(listUrl, updateKey, { credentials: 'omit', signal }),
      )
    } catch (error) {
      console.warn(`ota: дельта через CDN (${hostNameOf(cdn)}) не прошла, пробую следующий источник`, error)
    }
  }
  try {
    const signal = AbortSignal.timeout(ORIGIN_LIST_TIMEOUT_MS)
    return await downloadBundle(offer, await fetchFileList(apiUrl(offer.manifest), updateKey, { signal }))
  } catch (error) {
    console.warn('ota: дельта не прошла, качаю архив', error)
    return undefined
  }
}

async function downloadBundle(offer: Offer, manifest?: ReleaseFile[]): Promise<string> {
  const { id, url, checksum, sessionKey } = offer
  const bundle = await Updater.download({
    version: id,
    url: absolute(apiUrl(url)),
    checksum,
    sessionKey,
    manifest,
  })
  return bundle.id
}

const updateKey: string = import.meta.env.VITE_UPDATE_KEY ?? ''
const absolute = (url: string) => new URL(url, location.href).href
