/** A story as the app shows it, inside another page that gives it everything it needs. */

import { useEffect, useMemo, useState } from 'preact/hooks'
import { useStore } from '../../../core/platform/store'
import { translate } from '../../../core/text/catalogue'
import { lazyPart } from '../../../kit/lazyPart'
import { BookView } from '../player/book/BookView'
import type { MarkPatch, ShareControls } from '../player/book/props'
import { useNarration } from '../player/narration'
import { isBookStory, marksOf } from '../player/state'
import { openPreview, tellHost } from './previewState'
import { openSharedVoice } from './sharedVoice'

export { setInsets } from './previewState'

/**
 * The dynamic import keeps the games' code apart, so a book story does not have to wait for it.
 */
const PlayView = lazyPart(() => import('../player/games/PlayView').then((module) => module.PlayView))

/** The console speaks Russian. */
const NOTES = {
  missing: 'Озвучка не загрузилась.',
  stale: 'Озвучка от сохранённого текста: после правок абзацы могут не совпасть.',
  none: 'Озвучки ещё нет: соберите её в студии.',
}

type Frame = ReturnType<typeof openPreview>
type FrameState = ReturnType<Frame['state']['get']>
type Shown = NonNullable<FrameState['shown']>

export default function Preview() {
  // Passed as an initialiser, openPreview runs once, and the same frame serves for as long as the
  // component is mounted.
  const [frame] = useState(openPreview)
  // What start returns becomes the cleanup of the effect.
  useEffect(() => frame.start(), [])
  const { shown, ...held } = useStore(frame.state)
  // The key gives another story a fresh Story with its own reader, voice and mark. The same story
  // sent again keeps them, and the effects on shown.count bring it up to date.
  return shown ? <Story key={shown.story.id} frame={frame} shown={shown} {...held} /> : null
}

type StoryProps = Pick<FrameState, 'files' | 'silent'> & { frame: Frame; shown: Shown }

function Story({ frame, shown, files, silent }: StoryProps) {
  const { story, voices, shared, publicMedia, hd } = shown
  // Made once per mounted Story from the story of that moment, which is why the key above has to
  // change with the story.
  const [reader] = useState(() => openSharedVoice(story, frame.findSound, frame.hasSound))
  const [mode, setMode] = useState<string>()
  const [mark, setMark] = useState<{ score?: 1 | 2 | 3; fav: boolean }>({ fav: false })
  // Found by mode, not by id. With no mode chosen, or one that is no longer among the voices, the
  // first voice is taken; with no voices at all it is undefined.
  const track = voices.find((voice) => voice.mode === mode) ?? voices[0]
  const isSilent = track !== undefined && silent.has(track.id)

  // A new count drops the chosen mode, so the track falls back to the first voice.
  useEffect(() => setMode(undefined), [shown.count])
  // The count stands beside the id so that the track is handed to the reader again after an update
  // that left its id as it was.
  useEffect(() => reader.choose(track), [track?.id, shown.count])
  // Returned and not called: the voice is closed when Story unmounts.
  useEffect(() => reader.voice.close, [])

  const { voice } = reader
  const narration = useNarration(reader)
  const share = useShareControls(shown)
  // With public media no local files are handed on; otherwise the views get the files the frame
  // holds.
  const pictures = { local: publicMedia ? undefined : files, preferHd: hd }
  const close = shared ? undefined : () => tellHost({ type: 'preview-close' })

  if (!isBookStory(story)) {
    return (
      <PlayView
        s={story}
        {...pictures}
        strictLocal={!publicMedia}
        line={narration.line}
        part={narration.part}
        playing={narration.playing}
        ready={narration.ready && narration.marks && !isSilent}
        lines={marksOf(reader.state.get().track)?.length}
        onLine={(line) => voice.from(line, true)}
        onStop={voice.pause}
        more={[]}
        onOpen={() => {}}
        onEnd={() => {}}
        onClose={close}
        jump={shown.play}
        shareControls={share}
      />
    )
  }
  return (
    <BookView
      s={story}
      {...pictures}
      at={shown.at}
      forgetsPlace
      {...narration}
      onSpeed={undefined}
      onRetry={undefined}
      status={track ? 'ready' : null}
      ended={shared && narration.ended}
      note={shared ? undefined : noteOn(track, isSilent)}
      voices={voices.map((one) => [one.mode, voiceName(one.mode)])}
      pick={track?.mode ?? mode ?? 'narrator'}
      onChoose={setMode}
      noMenu={!shared}
      noBack={shared}
      onClose={close}
      onKid={() => {}}
      shareControls={share}
      mark={shared ? { ...mark, storyId: story.id } : undefined}
      onMark={
        shared
          ? async ({ score = mark.score, fav = mark.fav }: MarkPatch) => setMark({ score, fav })
          : undefined
      }
    />
  )
}

const voiceName = (mode: string) => translate(mode === 'roles' ? 'st.voice.roles' : 'st.voice.narrator')

/**
 * The order matters: without a track there is nothing that could be missing, and a track that
 * failed to load is reported as such even if it is stale too.
 */
function noteOn(track: Shown['voices'][number] | undefined, isSilent: boolean): string | undefined {
  if (!track) return NOTES.none
  if (isSilent) return NOTES.missing
  return track.stale ? NOTES.stale : undefined
}

/** The buttons of the page around, where it has no room for them. */
function useShareControls({ shared, inlineControls, hd, langs }: Shown): ShareControls | undefined {
  // Stands before the conditions because a hook has to run at every render, also where no controls
  // are shown.
  const dark = useIsDark()
  return useMemo(() => {
    if (!shared || !inlineControls) return undefined
    return {
      dark,
      // Only asks the page around. The button turns when data-theme on this document does, not at
      // the click.
      onToggleTheme: () => tellHost({ type: 'share-theme', mode: dark ? 'light' : 'dark' }),
      hd,
      onToggleHd: () => tellHost({ type: 'share-hd', hd: !hd }),
      langs,
      onLang: (lang) => tellHost({ type: 'share-lang', lang }),
    }
  }, [shared, inlineControls, dark, hd, langs])
}

/**
 * A document without the attribute counts as light.
 */
const isDark = () => document.documentElement.dataset.theme === 'dark'

function useIsDark(): boolean {
  const [dark, setDark] = useState(isDark)
  useEffect(() => {
    // The theme is set from outside Preact, so the attribute itself is watched; attributeFilter
    // alone is enough to make the observer look at attributes.
    const watch = new MutationObserver(() => setDark(isDark()))
    watch.observe(document.documentElement, { attributeFilter: ['data-theme'] })
    return () => watch.disconnect()
  }, [])
  return dark
}
