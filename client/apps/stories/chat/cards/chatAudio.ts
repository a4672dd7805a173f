/** Plays the recordings of the chat, one at a time. */

import { createStore, useStore } from '../../../../core/platform/store'
import { photoUrl } from '../../../../core/storage/photos'
import { getNowPlaying, newSoundChoice, stopSound } from '../../sounds/playback'

/** The clip that was started last, and what plays it. */
const playing = createStore<{ id: string; audio: HTMLAudioElement } | undefined>(undefined)

/** The clip that plays or is about to. */
export const useChatAudio = () => useStore(playing)?.id

/** Starts a clip in the place of all that plays, or stops it. Rejects when it can't be had or played. */
export async function toggleChatAudio(id: string): Promise<void> {
  if (playing.get()?.id === id) return stopChatAudio()
  stopChatAudio()
  newSoundChoice()
  if (getNowPlaying()) stopSound()
  const started = { id, audio: elementOfTap() }
  const isCurrent = () => playing.get() === started
  playing.set(started)
  try {
    const url = await photoUrl(id, `/messages/videos/${encodeURIComponent(id)}`)
    if (!isCurrent()) return
    started.audio.src = url
    started.audio.onended = () => isCurrent() && stopChatAudio()
    await started.audio.play()
  } catch (error) {
    // To be stopped while it loads is no failure.
    if (!isCurrent()) return
    stopChatAudio()
    throw error
  }
}

export function stopChatAudio() {
  playing.get()?.audio.pause()
  playing.set(undefined)
}

/** An iPhone plays only what was made and touched within the tap; the file may come later. */
function elementOfTap(): HTMLAudioElement {
  const audio = new Audio()
  audio.load()
  return audio
}
