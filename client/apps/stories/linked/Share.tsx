/** A shared story as it looks in the app, in a drawn device: to be presented, recorded, or seen on a large screen. */

import type { RefObject } from 'preact'
import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'preact/hooks'
import { isLanguage } from '../../../../shared/i18n/languages'
import { recordOf } from '../../../core/platform/outside'
import { isNotFound } from '../../../core/request/errors'
import { translate } from '../../../core/text/catalogue'
import { setThemeOverride } from '../../../core/theme/theme'
import { useLatest } from '../../../kit/latest'
import { useMediaQuery } from '../../../kit/mediaQuery'
import { NoConnection } from '../../../kit/NoConnection'
import { isBookStory } from '../player/state'
import { DEVICE_FRAMES, type Pose } from './deviceFrames'
import type { HostDraft } from './messages'
import styles from './Share.module.css'
import { Stage } from './Stage'
import { fetchSharedStory, type SharedStory } from './sharedStory'
import { openShareMedia } from './shareMedia'
import { type Look, Toolbar } from './Toolbar'

/** Here a drawn device would be too small to read in: the story fills the window. */
const NARROW = '(max-width: 639.98px), (max-height: 543.98px)'

/**
 * The state is not emptied before a new request, so the story in the old language stays on the
 * screen until the new one arrives. A failure replaces it, as setState puts in a whole new object.
 */
type State = { shared?: SharedStory; end?: 'closed' | 'failed' }

export default function Share({ token }: { token: string }) {
  const [{ shared, end }, setState] = useState<State>({})
  // Without a known language in the address this is undefined, and the request goes out without
  // lang.
  const [lang, setLang] = useState(askedLanguage)
  const [attempt, setAttempt] = useState(0)
  useEffect(() => {
    let isLeft = false
    const query = lang ? `?lang=${encodeURIComponent(lang)}` : ''
    fetchSharedStory(`/stories/share/${encodeURIComponent(token)}${query}`).then(
      (answer) => {
        // Checked before anything else, as an outdated answer would also write its language into
        // the address and its title over the current one.
        if (isLeft) return
        // Takes the language of the answer, which need not be the one asked for.
        noteLanguage(answer.lang)
        document.title = answer.story.title
        setState({ shared: answer })
      },
      (error) => !isLeft && setState({ end: isNotFound(error) ? 'closed' : 'failed' }),
    )
    return () => {
      isLeft = true
    }
  }, [token, lang, attempt])

  if (shared) return <Showcase shared={shared} onLang={setLang} />
  if (end === 'closed') {
    return (
      <main class={styles.gone}>
        <p>{translate('err.entryMissing')}</p>
      </main>
    )
  }
  return end ? <NoConnection onRetry={() => setAttempt(attempt + 1)} /> : null
}

const languageInAddress = () => new URLSearchParams(location.search).get('lang')

/**
 * A code that is no known language is dropped here and does not reach the request.
 */
function askedLanguage(): string | undefined {
  const asked = languageInAddress()
  return isLanguage(asked) ? asked : undefined
}

/** The address leads back to the version that is shown. */
function noteLanguage(lang: string) {
  if (languageInAddress() === lang) return
  const address = new URL(location.href)
  address.searchParams.set('lang', lang)
  // Replaces the entry, so switching languages does not fill the back button's history. The other
  // parameters and the state of the entry are kept.
  history.replaceState(history.state, '', address)
}

type ShowcaseProps = { shared: SharedStory; onLang: (lang: string) => void }

function Showcase({ shared, onLang }: ShowcaseProps) {
  const { story, lang } = shared
  const isNarrow = useMediaQuery(NARROW)
  const [look, setLook] = useState<Look>({ device: 'phone', isTurned: false, theme: 'auto', hd: true })
  // Merges into the last look, so two changes in a row do not undo each other. The toolbar and the
  // frame's own buttons both go through it.
  const change = (changes: Partial<Look>) => setLook((last) => ({ ...last, ...changes }))
  const pose = DEVICE_FRAMES[look.device][look.isTurned ? 'turned' : 'upright']
  const frame = useRef<HTMLIFrameElement>(null)
  useFrame(frame, { shared, look, pose: isNarrow ? undefined : pose, change, onLang })

  // A play story lies on its side.
  useLayoutEffect(() => {
    // Runs before the browser paints, so the upright device is not seen first. It runs again with
    // each new answer: after a change of language a play story lies on its side even if it had
    // been turned upright.
    if (!isBookStory(story)) change({ isTurned: true })
  }, [shared])
  useEffect(() => {
    // auto means no override, and leaving lifts it as well.
    setThemeOverride(look.theme === 'auto' ? null : look.theme)
    return () => setThemeOverride(null)
  }, [look.theme])

  // The key makes a new frame for another language. Passing between the narrow and the staged
  // layout mounts a new one too; either way the story is sent again once the frame says
  // preview-ready.
  const screen = (
    <iframe
      key={lang}
      ref={frame}
      title={story.title}
      src={`${location.pathname}?preview=${encodeURIComponent(lang)}`}
      allow="autoplay"
    />
  )
  if (isNarrow) return <div class={styles.whole}>{screen}</div>
  return (
    <Stage
      device={look.device}
      pose={pose}
      isDark={!isBookStory(story)}
      toolbar={<Toolbar shared={shared} look={look} onLook={change} onLang={onLang} />}
    >
      {screen}
    </Stage>
  )
}

type FrameInputs = ShowcaseProps & {
  look: Look
  /** None where the frame fills the window. */
  pose?: Pose
  change: (changes: Partial<Look>) => void
}

/** Gives the frame all that it shows, and does what its own buttons ask for. */
function useFrame(frame: RefObject<HTMLIFrameElement | null>, inputs: FrameInputs) {
  const { shared, look, pose } = inputs
  const [isReady, setReady] = useState(false)
  const latest = useLatest(inputs)
  // Bound to this page's own origin, so a frame that has gone elsewhere gets nothing. Without a
  // mounted frame the call does nothing.
  const send = (message: HostDraft) => frame.current?.contentWindow?.postMessage(message, location.origin)
  // Belongs to one answer: the next one opens its own, and the cleanup of the listener closes the
  // old.
  const media = useMemo(() => openShareMedia(shared, send), [shared])
  // A single language is no choice, so the frame gets an empty list.
  const langs = shared.langs.length > 1 ? shared.langs : []

  const tellDevice = () => {
    const [top, right, bottom, left] = latest.current.pose?.inset ?? []
    // All four or none: without a pose each side is undefined, and the frame is told null.
    const hasInsets = top !== undefined && right !== undefined && bottom !== undefined && left !== undefined
    send({ type: 'device', insets: hasInsets ? { top, right, bottom, left } : null })
  }
  const tellTheme = () => {
    const { theme } = latest.current.look
    send({ type: 'theme', mode: theme === 'auto' ? null : theme })
  }
  const tellHd = () => send({ type: 'hd', hd: latest.current.look.hd })

  // A layout effect runs in the same go as the mounting, so the frame's first message cannot come
  // before there is a listener. It hangs on media alone; everything else is read through latest,
  // or it would go stale.
  useLayoutEffect(() => {
    setReady(false)
    const hear = ({ source, data }: MessageEvent) => {
      // Other windows and extensions post messages here too. The check for a source is needed by
      // itself: a null source would equal the null contentWindow of a detached frame.
      if (!source || source !== frame.current?.contentWindow) return
      const { type, id, mode, hd, lang } = recordOf(data)
      const { change, onLang, ...now } = latest.current
      if (type === 'preview-ready') {
        // The insets, the theme and the quality go ahead of the story, so that its first drawing
        // already fits. After that, isReady lets the effects below pass on later changes.
        tellDevice()
        tellTheme()
        tellHd()
        media.showStory({ hd: now.look.hd, inlineControls: !now.pose, langs })
        setReady(true)
      }
      if (type === 'need-audio' && typeof id === 'string') void media.giveAudio(id)
      // The frame's wishes are checked field by field and then take the same path as the
      // toolbar's.
      if (type === 'share-lang' && isLanguage(lang)) onLang(lang)
      if (type === 'share-theme' && (mode === 'light' || mode === 'dark' || mode === 'auto'))
        change({ theme: mode })
      if (type === 'share-hd' && typeof hd === 'boolean') change({ hd })
    }
    addEventListener('message', hear)
    return () => {
      removeEventListener('message', hear)
      media.close()
    }
  }, [media])

  useEffect(() => media.load(look.hd), [media, look.hd])
  // These effects wait for isReady, since a message sent before the frame listens would be lost.
  useEffect(() => {
    if (isReady) tellDevice()
  }, [pose, isReady])
  useEffect(() => {
    if (isReady) tellTheme()
  }, [look.theme, isReady])
  useEffect(() => {
    if (isReady) tellHd()
  }, [look.hd, isReady])
  useEffect(() => {
    // Depends on whether there is a pose, not on which: turning the device changes nothing about
    // where the buttons belong.
    if (isReady) send({ type: 'share-ui', inlineControls: !pose, langs })
  }, [!pose, isReady])
}
