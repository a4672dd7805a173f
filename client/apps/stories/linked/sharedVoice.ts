/** The voice of the app, for a story that isn't read in the app. */

import type { Story } from '../../../../shared/stories/records'
import { createStore } from '../../../core/platform/store'
import { translate } from '../../../core/text/catalogue'
import { type FindFile, openBrowserTrack } from '../player/engine/browserTrack'
import { IDLE, type TrackHandle } from '../player/engine/track'
import { change, NOWHERE, type PlayerState } from '../player/state'
import { createVoice } from '../player/voice'
import type { SharedVoice } from './sharedStory'

/** `isThere` tells whether a file is at hand; one that isn't is asked for only when somebody wants to hear it. */
export function openSharedVoice(
  story: Story,
  findFile: (voiceId: string) => FindFile,
  isThere: (voiceId: string) => boolean = () => true,
) {
  const casting = { mode: 'narrator', reader: '', parts: {} } as const
  const state = createStore<PlayerState>({
    story,
    casting,
    isMissing: false,
    span: NOWHERE,
    isPartial: false,
    speed: 1,
  })
  const voice = createVoice(state, {
    isNextPlanned: () => false,
    onError: () => change(state, { note: translate('err.network') }),
    open(options) {
      // As plain as in a play story: the family that uses the app in this browser may like its own slower.
      const openNow = () => openBrowserTrack({ ...options, isPlay: true }, findFile(options.audioId))
      if (isThere(options.audioId)) return openNow()
      options.onState(IDLE)
      return openWhenWanted(openNow)
    },
  })
  return {
    state,
    voice,
    /** Lets another voice read, from the beginning; nobody, when there is none. */
    choose(chosen: SharedVoice | undefined) {
      change(state, { note: undefined, track: chosen && { ...chosen, ...casting, status: 'ready' } })
      voice.follow()
    },
  }
}

function openWhenWanted(open: () => TrackHandle): TrackHandle {
  let track: TrackHandle | undefined
  const opened = () => {
    track ??= open()
    return track
  }
  return {
    play: () => opened().play(),
    pause: () => track?.pause(),
    from: (at) => opened().from(at),
    seek: (at) => track?.seek(at),
    rate: (speed) => track?.rate(speed),
    hush: () => {},
    close: () => track?.close(),
    now: () => track?.now() ?? 0,
  }
}
