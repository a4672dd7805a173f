/** Narration files of the native player: their names, their addresses, their offline copies. */

import type { AudioTrack } from '../../../../shared/stories/records'
import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { storyPlayer } from '../../../core/platform/native/storyPlayer'
import { ApiError, NetError } from '../../../core/request/errors'
import { apiUrl } from '../../../core/request/hosts'
import { getToken } from '../../../core/session/token'
import { translate } from '../../../core/text/catalogue'
import { audioFilePath } from './addresses'
import { cdnQuery, markCdnFailed, markCdnOk } from './cdn'
import { storageFull } from './storageFull'

type Version = AudioTrack['v']

/** The name of a narration file on the device; a new version is a new file. */
export const audioKey = (audioId: string, version?: Version) =>
  version === undefined || version === '' ? audioId : `${audioId}-${version}`

export function prefetchAudio(audioId: string, wifi = false, version?: Version) {
  if (!isNative()) return
  const key = audioKey(audioId, version)
  void quietly(() =>
    withMediaFailover(audioId, (url) =>
      storyPlayer().prefetch({ key, url, token: getToken() ?? null, wifi }),
    ),
  )
}

/** Keeps a narration for playing without a network. */
export async function saveAudioOffline(audioId: string, version?: Version): Promise<void> {
  const key = audioKey(audioId, version)
  try {
    await withMediaFailover(audioId, (url) => storyPlayer().save({ key, url, token: getToken() ?? null }))
  } catch (error) {
    throw isDeviceFull(error) ? storageFull() : trackError(error)
  }
}

export const dropSavedAudio = (key: string): Promise<void> => storyPlayer().drop({ key })

/** Calls the native player with the file's address, and again through the next media host when one is down. */
export async function withMediaFailover<Result>(
  audioId: string,
  call: (url: string) => Promise<Result>,
): Promise<Result> {
  const failed: string[] = []
  for (;;) {
    const { q, base } = cdnQuery(failed)
    try {
      const result = await call(apiUrl(audioFilePath(audioId)) + q)
      for (const host of failed) markCdnFailed('звук', host)
      if (failed.length > 0) markCdnOk()
      return result
    } catch (error) {
      if (!base || !isHostFailure(error)) throw error
      failed.push(base)
    }
  }
}

type PluginFailure = { code?: unknown; message?: unknown; server?: unknown }

const failureOf = (error: unknown): PluginFailure => (typeof error === 'object' && error ? error : {})

/** Another narration took this one's place. */
export const isReplaced = (error: unknown) => failureOf(error).code === 'replaced'

/** Both systems name a full disk in the words of the file system below them. */
const isDeviceFull = (error: unknown) => /no space left|ENOSPC/i.test(String(failureOf(error).message))

function isHostFailure(error: unknown) {
  const { code, message } = failureOf(error)
  if (code === 'replaced' || code === 'not ready' || message === 'not ready') return false
  if (isDeviceFull(error)) return false
  return trackError(error) instanceof NetError
}

/** A failure of the native player in the terms of the request function. */
export function trackError(error: unknown): ApiError | NetError {
  const { code } = failureOf(error)
  const status = typeof code === 'string' ? /^http-(\d+)$/.exec(code)?.[1] : undefined
  return status ? new ApiError(Number(status), translate('err.server'), true) : new NetError()
}
