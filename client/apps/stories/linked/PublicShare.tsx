/** A shared story in any browser, for somebody who has neither the app nor an account. */

import { useEffect, useState } from 'preact/hooks'
import { dirOf } from '../../../../shared/i18n/languages'
import type { Story } from '../../../../shared/stories/records'
import { useStore } from '../../../core/platform/store'
import { isNotFound } from '../../../core/request/errors'
import { apiUrl } from '../../../core/request/hosts'
import { translate } from '../../../core/text/catalogue'
import { setChromeColour } from '../../../core/theme/theme'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { CloseIcon } from '../../../kit/icons'
import { LongWait } from '../../../kit/LongWait'
import { lazyPart } from '../../../kit/lazyPart'
import { NoConnection } from '../../../kit/NoConnection'
import { Spinner } from '../../../kit/Spinner'
import { localArtUrls, setLocalArtOnly } from '../media/addresses'
import { BookView } from '../player/book/BookView'
import { useNarration } from '../player/narration'
import { APP_ICON, InstallLink } from './InstallLink'
import { isIosSafari } from './install'
import styles from './PublicShare.module.css'
import { fetchSharedStory, type SharedStory } from './sharedStory'
import { openSharedVoice } from './sharedVoice'

/** The banner runs on into the browser's own bar. */
const BANNER_COLOUR = '#2c2146'

/**
 * Leaves the first two seconds to the loading of the story itself.
 */
const INVITATION_AFTER_MS = 2_000
/** Only a link that is closed needs it at once; by the end of a story it must be there, also without a network. */
const Invitation = lazyPart(() => import('./Invitation').then((module) => module.Invitation))

type Opened = { story: Story; voices: SharedStory['voices']; urls: Record<string, string> }
/**
 * With neither field the answer is still awaited. Each setState replaces the whole object, so the
 * two never stand together.
 */
type State = { opened?: Opened; end?: 'closed' | 'failed' }

export default function PublicShare({ token }: { token: string }) {
  const [{ opened, end }, setState] = useState<State>({})
  const [attempt, setAttempt] = useState(0)
  useEffect(() => {
    // Set on leaving or before another attempt. A late answer is then dropped before open runs, so
    // it cannot put its title, direction and addresses over those of the page that follows.
    let isLeft = false
    // Stands before the request so that it holds by the time a story is drawn. On a retry the
    // cleanup turns it off first and this line turns it on again.
    setLocalArtOnly(true)
    // Takes a retry back to the spinner in place of the error.
    setState({})
    fetchSharedStory(`/stories/public/${encodeURIComponent(token)}`).then(
      (shared) => !isLeft && setState({ opened: open(shared) }),
      (error) => !isLeft && setState({ end: isNotFound(error) ? 'closed' : 'failed' }),
    )
    return () => {
      isLeft = true
      setLocalArtOnly(false)
    }
  }, [token, attempt])

  if (opened) return <SharedBook key={opened.story.id} {...opened} />
  if (end === 'closed') return <Invitation isClosed />
  // The number itself means nothing: as a dependency of the effect, a new one makes the request go
  // out again.
  if (end) return <NoConnection onRetry={() => setAttempt(attempt + 1)} />
  return (
    <main class={styles.wait}>
      <Spinner />
      <LongWait />
    </main>
  )
}

/** Makes the page one of this story. */
function open({ story, lang, files, voices }: SharedStory): Opened {
  // The keys stay as they came and only the paths become full addresses; a sound is later found
  // under its track's id, so the track 7 has the key audio:7.
  const urls = Object.fromEntries(Object.entries(files).map(([key, path]) => [key, apiUrl(path)]))
  // Fills the object that the media code shares instead of replacing it. It happens while the
  // argument of setState is worked out, so the addresses are in place before the book is first
  // drawn.
  Object.assign(localArtUrls, urls)
  document.documentElement.dir = dirOf(lang)
  document.title = `${story.title} — Fenwyn`
  return { story, voices, urls }
}

function SharedBook({ story, voices, urls }: Opened) {
  const [reader] = useState(() => openSharedVoice(story, (id) => async () => urls[`audio:${id}`] ?? ''))
  // The last voice in the list is the one chosen at first; an empty list leaves it undefined.
  const [voiceId, setVoiceId] = useState(voices.at(-1)?.id)
  // Asked once at mounting. A closed banner stays away until another story is opened.
  const [hasBanner, setBanner] = useState(() => !isIosSafari())
  useEffect(() => {
    const chosen = voices.find(({ id }) => id === voiceId)
    // A voice without an address for its sound is treated as none, so the reader is not given a
    // track it could not play.
    reader.choose(chosen && urls[`audio:${chosen.id}`] ? chosen : undefined)
  }, [voiceId])
  useEffect(() => reader.voice.close, [])
  useEffect(() => {
    // Fetches the code of the end card ahead of its use; leaving earlier than that cancels it.
    const timer = setTimeout(Invitation.load, INVITATION_AFTER_MS)
    return () => clearTimeout(timer)
  }, [])

  const { note } = useStore(reader.state)
  const narration = useNarration(reader)
  return (
    <div class={styles.page}>
      {hasBanner && <Banner onClose={() => setBanner(false)} />}
      <div class={classes(styles.book, hasBanner && styles.below)}>
        <BookView
          s={story}
          local={urls}
          {...narration}
          onSpeed={undefined}
          note={note}
          voices={voices.map(({ id, mode }) => [id, voiceName(mode)])}
          pick={voiceId}
          onChoose={setVoiceId}
          noBack
          onKid={() => {}}
          publicCta={<Invitation />}
        />
      </div>
    </div>
  )
}

/**
 * A mode that is not known here is named as the narrator.
 */
function voiceName(mode: string): string {
  if (mode === 'roles') return translate('st.voice.roles')
  return translate(mode === 'own' ? 'st.voice.teller' : 'st.voice.narrator')
}

function Banner({ onClose }: { onClose: () => void }) {
  useEffect(() => {
    setChromeColour(BANNER_COLOUR)
    // The colour lives as long as the banner: closing the banner or leaving the page gives it up.
    return () => setChromeColour()
  }, [])
  return (
    <aside class={styles.banner}>
      <button type="button" class={controls.bare} aria-label={translate('a11y.close')} onClick={onClose}>
        <CloseIcon />
      </button>
      <img src={APP_ICON} alt="" />
      <p>
        <b>Fenwyn</b>
        <small>{translate('st.share.bannerSub')}</small>
      </p>
      <InstallLink text="st.share.download" />
    </aside>
  )
}
