/** An open story: loads it, chooses who reads it, and follows what is still being made of it. */

import type { AudioTrack, Casting, Story } from '../../../../shared/stories/records'
import { pause, quietly, singleFlight } from '../../../core/platform/jobs'
import { createStore } from '../../../core/platform/store'
import { isNotFound, NetError } from '../../../core/request/errors'
import { ensureDeviceAccount } from '../../../core/session/deviceAccount'
import { getToken } from '../../../core/session/token'
import { currentLang, translate } from '../../../core/text/catalogue'
import { forgetCachedStory } from '../content/copies'
import { storyErrorText } from '../content/errorText'
import { forgetProgress } from '../content/history'
import { fetchStoryOrSaved } from '../content/offline'
import { fetchStory } from '../content/reads'
import { startReadingReport } from '../content/reports'
import { savedEntry, savedOrReadyAudio } from '../content/saved'
import { orderNarration } from '../content/writes'
import { sameCasting } from '../voices/voices'
import { castingOf, DEFAULT_CASTING, defaultCastingFor } from './casting'
import { openTrack } from './engine/audio'
import { readSpeed } from './engine/settings'
import { noticeLateEnd } from './lateEnd'
import { reportListening } from './listeningReport'
import { noteReading, silenceOthers, trackReadOn } from './readingOn'
import { change, NOWHERE, type PlayerState } from './state'
import { createVoice } from './voice'

/**
 * The wait comes before each request, so one queued narration costs at most about 20 requests a
 * minute.
 */
const QUEUED_POLL_MS = 3_000
const DRAWING_POLL_MS = 5_000

export type Session = ReturnType<typeof openSession>

type SessionOptions = {
  id: string
  source: string
  isOfDay: boolean
  /** Another story will follow this one by itself. */
  isNextPlanned: () => boolean
  open?: typeof openTrack
}

/**
 * Sets up the store, the report and the voice at once, but the story itself is asked for only by
 * load. From there show picks a narration, and chooseCasting, take and followNarration pass it on
 * to the voice.
 */
export function openSession({ id, source, isOfDay, isNextPlanned, open = openTrack }: SessionOptions) {
  const state = createStore<PlayerState>({
    isMissing: false,
    casting: DEFAULT_CASTING,
    span: NOWHERE,
    isPartial: false,
    speed: readSpeed(),
  })
  const report = startReadingReport(id, source, currentLang)
  /** What the service hasn't answered yet: an order may cost a whole narration, so none is sent twice. */
  const orders: { casting: Casting; answer: Promise<AudioTrack | undefined> }[] = []
  const voice = createVoice(state, { isNextPlanned, onError: tellPlaybackError, open })
  const stopListening = reportListening(state, report)
  const stopNoting = noteReading(id, state)
  const stopNoticing = noticeLateEnd(state)
  // close can't call back a request or a pause that is under way, so code that resumes after one
  // looks here before it touches the state.
  let isClosed = false

  const tell = (error: unknown) => change(state, { note: storyErrorText(error) })

  function tellPlaybackError(error: unknown) {
    report.fail(error instanceof NetError ? 'network' : 'audio_load')
    tell(error)
  }

  const load = singleFlight(async () => {
    silenceOthers(id)
    change(state, { note: undefined, isMissing: false })
    try {
      // An account is made ahead of reading only when the story isn't saved, isn't the one of the
      // day, no token exists and the browser says it is online.
      const needsAccount = !savedEntry(id) && !isOfDay && !getToken() && navigator.onLine
      if (needsAccount) await quietly(ensureDeviceAccount)
      const story = await fetchStoryOrSaved(id)
      if (!isClosed) show(story)
    } catch (error) {
      if (!isClosed) tellLoadError(error)
    }
  })

  function show(story: Story) {
    change(state, { story })
    report.loaded(story.segments.length, story.format === 'play' ? (story.scenes?.length ?? 0) : 0, false)
    if (story.drawing) void followDrawing()
    // Without a narration from either source, chooseCasting looks for the default one among those
    // of the story, and orders it if there is none.
    const track = trackReadOn(story) ?? savedOrReadyAudio(story)
    if (!track) return void chooseCasting(defaultCastingFor(story))
    // The casting must match the track taken, as chooseCasting compares the two to tell whether an
    // answer is still wanted.
    change(state, { casting: castingOf(track) })
    take(track)
  }

  function tellLoadError(error: unknown) {
    report.fail('story_load')
    // Only a story that is not found loses its copy and its progress; after any other error both
    // stay and just a note is shown.
    if (!isNotFound(error)) return tell(error)
    forgetCachedStory(id)
    forgetProgress(id)
    change(state, { isMissing: true, note: translate('st.err.missing') })
  }

  /** Makes a narration the current one, whatever its state. */
  function take(track: AudioTrack) {
    // Read before the change, for the comparison below. The change in turn comes before follow,
    // which finds the narration in the store.
    const before = state.get().track
    change(state, { track })
    voice.follow()
    // The same narration in the same state starts nothing new: otherwise a queued one would get a
    // second polling loop, and a failed one a second report.
    if (track.id === before?.id && track.status === before.status) return
    if (track.status === 'queued') void followNarration(track.id)
    if (track.status === 'failed') report.fail('audio_gen')
  }

  async function chooseCasting(casting: Casting) {
    const { story, track } = state.get()
    if (!story) return
    change(state, { casting, note: undefined, isOrdering: false })
    // A failed narration doesn't count as made, so choosing its casting again orders a new one. A
    // queued one counts, and take goes on to wait for it.
    const made = story.audio?.find((one) => one.status !== 'failed' && sameCasting(casting, castingOf(one)))
    // The choice went back to the narration that is still current, so the voice that leavePlace
    // paused reads on.
    if (made && made.id === track?.id) return voice.comeBack()
    // Must come before take: follow closes the old handle there, and the place could no longer be
    // read from it.
    voice.leavePlace()
    if (made) return take(made)
    // The choice may have changed again by the time this one is ordered.
    const isStillChosen = () => !isClosed && sameCasting(casting, state.get().casting)
    change(state, { isOrdering: true })
    try {
      const ordered = await order(casting)
      if (!ordered || isClosed) return
      // Kept even when the choice has moved on. If A is chosen and then B before A is answered,
      // only B is taken, but a later return to A finds it in the story and orders nothing.
      keep(ordered)
      if (!isStillChosen()) return
      change(state, { isOrdering: false })
      take(ordered)
    } catch (error) {
      // The failure of a casting that is no longer chosen stays silent, and the ordering mark of
      // the newer choice is left alone.
      if (!isStillChosen()) return
      change(state, { isOrdering: false })
      // A place left in the wish would make some later narration start there by itself.
      voice.forgetPlace()
      tell(error)
    }
  }

  /** A second wish for the same voice joins the order that is under way. */
  function order(casting: Casting) {
    const underWay = orders.find((one) => sameCasting(one.casting, casting))
    if (underWay) return underWay.answer
    const send = async () => {
      await ensureDeviceAccount()
      // If the session closes while the account is being made, nothing is ordered, and the waiting
      // caller gets undefined.
      return isClosed ? undefined : orderNarration(id, casting)
    }
    // The entry goes on success and on failure alike, so a failed order can be tried again. The
    // callback may name sent, declared below, because it runs only after this function has
    // returned.
    const answer = send().finally(() => orders.splice(orders.indexOf(sent), 1))
    const sent = { casting, answer }
    orders.push(sent)
    return answer
  }

  function keep(track: AudioTrack) {
    const { story } = state.get()
    if (!story) return
    // An entry with the same id is replaced rather than doubled, and the new one goes to the end.
    const others = (story.audio ?? []).filter((one) => one.id !== track.id)
    change(state, { story: { ...story, audio: [...others, track] } })
  }

  /** Asks for the story until the voice is made, or another one is chosen. */
  async function followNarration(trackId: string) {
    const isWaiting = () => {
      const { track } = state.get()
      return !isClosed && track?.id === trackId && track.status === 'queued'
    }
    while (isWaiting()) {
      await pause(QUEUED_POLL_MS)
      if (!isWaiting()) return
      const story = await quietly(() => fetchStory(id))
      const track = story?.audio?.find((one) => one.id === trackId)
      // A failed request, a narration absent from the answer and one still queued all lead to
      // another round; a changed choice ends the loop at its condition.
      if (!track || track.status === 'queued' || !isWaiting()) continue
      // The text stays the very same: another one would be laid out anew under the reader's eyes.
      keep(track)
      // The status is no longer queued, so take gets past its comparison: a ready narration is
      // opened, a failed one reported, and this loop ends.
      take(track)
    }
  }

  /** Shows the pictures as they are drawn. */
  async function followDrawing() {
    while (!isClosed && state.get().story?.drawing) {
      await pause(DRAWING_POLL_MS)
      if (isClosed) return
      const drawn = await quietly(() => fetchStory(id))
      // Read after the request, so that a narration kept meanwhile isn't overwritten. Only the
      // picture and sound fields come from the answer, and its drawing flag is what ends the loop.
      const { story } = state.get()
      if (!drawn || !story || isClosed) continue
      const { art, anim, scenes, sounds, drawing } = drawn
      change(state, { story: { ...story, art, anim, scenes, sounds, drawing } })
    }
  }

  return {
    state,
    report,
    voice,
    load,
    chooseCasting,
    /** Has the chosen voice made once more. */
    orderVoice: () => void chooseCasting(state.get().casting),
    tell,
    clearNote: () => change(state, { note: undefined }),
    close() {
      isClosed = true
      // The watchers of the state are stopped first, as voice.close still changes it.
      stopListening()
      stopNoting()
      stopNoticing()
      voice.close()
      silenceOthers()
      report.close()
    },
  }
}
