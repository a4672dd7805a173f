/** The story audio engine: plays one narration at a time, in a browser or through the native player. */

import { isNative } from '../../../../core/platform/app'
import { fetchAudioFile } from '../../content/reads'
import { openBrowserTrack } from './browserTrack'
import { openNativeTrack } from './nativeTrack'
import type { TrackHandle, TrackOptions } from './track'

export function openTrack(options: TrackOptions): TrackHandle {
  if (isNative()) return openNativeTrack(options)
  return openBrowserTrack(options, (signal) => fetchAudioFile(options.audioId, signal))
}
