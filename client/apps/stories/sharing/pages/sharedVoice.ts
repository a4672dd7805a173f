/** The voice of the app, for a story that isn't read in the app. */

import type { Story } from '../../../../../shared/stories/records'
import { createStore } from '../../../../core/platform/store'
import { translate } from '../../../../core/text/catalogue'
import { type FindFile, openBrowserTrack } from '../../player/engine/browserTrack'
import { change, NOWHERE, type PlayerState } from '../../player/state'
import { createVoice } from '../../player/voice'
import type { SharedVoice } from './sharedStory'

export function openSharedVoice(story: Story, findFile: (voiceId: string) => FindFile) {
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
      const track = openBrowserTrack(options, findFile(options.audioId))
      // The family that uses the app in this browser may like its own stories slower.
      track.rate(1)
      return track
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
