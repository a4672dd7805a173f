/** The head of the reader: the way out, the title, and what can be done with the story. */

import type { ComponentChildren } from 'preact'
import { quietly } from '../../../../core/platform/jobs'
import { translate } from '../../../../core/text/catalogue'
import { answerFirst } from '../../../../kit/answerFirst'
import { classes } from '../../../../kit/classes'
import { HoldButton } from '../../../../kit/HoldButton'
import { BackIcon, CheckIcon, DownloadIcon, HeartIcon } from '../../../../kit/icons'
import { useMediaQuery } from '../../../../kit/mediaQuery'
import {
  GlobeIcon,
  HowIcon,
  LampIcon,
  LockIcon,
  MoonIcon,
  ShareIcon,
  SunIcon,
} from '../../../../kit/moreIcons'
import { Spinner } from '../../../../kit/Spinner'
import { hasSeriesBar } from './CoverPage'
import styles from './Header.module.css'
import type { KidLock } from './kidLock'
import type { Place } from './place'
import type { BookProps, ShareControls } from './props'

/** One side of a phone's screen, however it is held. */
const NARROW = '(max-width: 599px), (max-height: 599px)'

type HeaderInputs = Pick<
  BookProps,
  | 's'
  | 'noBack'
  | 'onClose'
  | 'shareControls'
  | 'bookLangs'
  | 'onPart'
  | 'save'
  | 'onShare'
  | 'mark'
  | 'onMark'
>

type HeaderProps = {
  inputs: HeaderInputs
  place: Place
  kid: KidLock
  /**
   * Where it is missing, the buttons that lead to the menu are left out, and pressing a finished
   * download does nothing.
   */
  onMenu?: () => void
  onPages: () => void
  onLangs: () => void
  onLight?: () => void
}

/**
 * Chooses what stands at the start of the line and leaves the end to StoryButtons. The controls of
 * a shared preview take the place of the way back, even when onClose is given. HeaderLine then
 * decides whether any of it shows, since a lock hides both sides.
 */
export function Header(header: HeaderProps) {
  const { inputs, kid } = header
  const { s, noBack, onClose, shareControls } = inputs
  return (
    <HeaderLine
      title={s.title}
      kid={kid}
      start={
        shareControls ? (
          <ShareButtons {...shareControls} lang={s.lang} onLangs={header.onLangs} />
        ) : (
          !noBack && onClose && <BackButton onClose={onClose} />
        )
      }
    >
      <StoryButtons {...header} />
    </HeaderLine>
  )
}

type HeaderLineProps = {
  title?: string
  kid: KidLock
  start: ComponentChildren
  children?: ComponentChildren
}

/** In a locked book the lock stands in the place of everything else. */
export const HeaderLine = ({ title, kid, start, children }: HeaderLineProps) => (
  <header class={styles.header}>
    <div class={styles.start}>{!kid.isOn && start}</div>
    <p class={classes(styles.title, kid.exit.isHolding && styles.telling)}>
      {kid.exit.isHolding ? translate('st.book.kidExit') : title}
    </p>
    <div class={styles.end}>{kid.isOn ? <ExitButton kid={kid} /> : children}</div>
  </header>
)

type ToolProps = {
  label: string
  onClick: () => void
  /** It leads to something that a slow phone takes its time for. */
  opensScreen?: boolean
  /**
   * Left undefined for a plain button, which then has no pressed state at all. False means a
   * switch that is off, so the two must not be mixed up.
   */
  isPressed?: boolean
  isDisabled?: boolean
  class?: string
  children: ComponentChildren
}

/**
 * The one shape behind the header's buttons. A tool that opens a screen answers the press first
 * and does its work after that; the others act at once. Those are called without the click event,
 * so a handler with optional arguments doesn't receive it by accident.
 */
const Tool = (tool: ToolProps) => (
  <button
    type="button"
    class={classes(styles.tool, tool.class)}
    aria-label={tool.label}
    aria-pressed={tool.isPressed}
    disabled={tool.isDisabled}
    onClick={tool.opensScreen ? answerFirst(tool.onClick) : () => tool.onClick()}
  >
    {tool.children}
  </button>
)

export const BackButton = ({ onClose }: { onClose: () => void }) => (
  <Tool label={translate('a11y.back')} class={styles.back} onClick={onClose}>
    <BackIcon />
  </Tool>
)

/**
 * Picks the tools by where the reader is. On the pages of a narrow screen only the page badge and
 * the light remain. Elsewhere the cover adds languages and the menu, the pages add badge and
 * light, and the end drops the download.
 */
function StoryButtons(header: HeaderProps) {
  const { inputs, place, onMenu } = header
  const isPages = !place.isCover && !place.isEnd
  // Asked before the early return, because a hook must run on every render, also on the cover and
  // at the end where the answer isn't used.
  const isNarrow = useMediaQuery(NARROW)
  if (isPages && isNarrow) {
    return (
      <>
        <PageBadge {...header} />
        <LightButton {...header} />
      </>
    )
  }
  // A missing list of languages counts as empty, so the language button needs at least two of them
  // to appear.
  const { s, bookLangs = [], save, onShare, mark, onMark } = inputs
  return (
    <>
      {/* At the edge, where it leaves no hole between the others while it is hidden. */}
      {isPages && <PageBadge {...header} />}
      {place.isCover && onMenu && hasSeriesBar(inputs) && bookLangs.length > 1 && (
        <Tool label={translate('st.lang.book')} class={styles.code} opensScreen onClick={onMenu}>
          <GlobeIcon /> {langCode(s.lang)}
        </Tool>
      )}
      {!place.isEnd && save && <DownloadButton save={save} onMenu={onMenu} />}
      {onShare && (
        <Tool
          label={translate('st.share.btn')}
          class={styles.share}
          onClick={() => {
            // Must come before sharing: at the end of a story a countdown may be running, and it
            // would open the next one behind the share sheet.
            place.stay()
            onShare()
          }}
        >
          <ShareIcon />
        </Tool>
      )}
      {onMark && (
        <Tool
          label={translate('st.fav')}
          class={styles.favourite}
          isPressed={Boolean(mark?.fav)}
          onClick={() => void quietly(() => onMark({ fav: !mark?.fav }))}
        >
          <HeartIcon />
        </Tool>
      )}
      {place.isCover && onMenu && (
        <Tool label={translate('st.book.how')} opensScreen onClick={onMenu}>
          <HowIcon />
        </Tool>
      )}
      {isPages && <LightButton {...header} />}
    </>
  )
}

/**
 * Shows the current page and leads to the overview of pages. While the voice leads, it appears
 * only for a moment after a turn. When hidden it is inert but still rendered, so it can't be
 * pressed or focused.
 */
function PageBadge({ place, onPages }: HeaderProps) {
  const { isAlong, isJustTurned, page, pages } = place
  const hasBadge = !isAlong || isJustTurned
  // The spaces around the slash don't break, so the number stays on one line. Pages count from 0:
  // index 2 of 12 is shown as 3 / 12.
  const total = `\u00a0/\u00a0${pages.length}`
  return (
    <button
      type="button"
      class={classes(styles.tool, styles.badge)}
      aria-label={translate('a11y.named', { name: translate('st.book.pages'), value: `${page + 1}${total}` })}
      inert={!hasBadge}
      onClick={answerFirst(onPages)}
    >
      {page + 1}
      <span>{total}</span>
    </button>
  )
}

/**
 * Renders nothing without a handler, so callers needn't check for it.
 */
const LightButton = ({ onLight }: HeaderProps) =>
  onLight && (
    <Tool label={translate('snd.light')} class={styles.lamp} opensScreen onClick={onLight}>
      <LampIcon />
    </Tool>
  )

/**
 * One button for three states. Busy shows a spinner and takes no presses, done shows a check and
 * opens the menu, and any other state starts the download.
 */
function DownloadButton({ save, onMenu }: { save: NonNullable<BookProps['save']>; onMenu?: () => void }) {
  const { state, onSave } = save
  const text = translate(state === 'busy' ? 'st.dl.busy' : state === 'done' ? 'st.dl.done' : 'st.dl')
  return (
    <Tool
      label={text}
      class={classes(styles.download, state === 'done' && styles.kept)}
      isDisabled={state === 'busy'}
      onClick={() => (state === 'done' ? onMenu?.() : onSave())}
    >
      {state === 'busy' ? <Spinner /> : state === 'done' ? <CheckIcon /> : <DownloadIcon />}
      <span>{text}</span>
    </Tool>
  )
}

type ShareButtonsProps = ShareControls & { lang: string; onLangs: () => void }

/** The buttons of a shared preview. */
export function ShareButtons(share: ShareButtonsProps) {
  // Theme is always offered; quality needs its handler, and the language button needs both a
  // handler and a second language. Pressing the latter only opens the choice through onLangs,
  // while onLang merely shows that a choice is possible.
  const { dark, hd, onToggleTheme, onToggleHd, langs = [], lang, onLang, onLangs } = share
  // The label names the quality in use now, not the one a press leads to. The theme button does
  // the opposite and names the theme it will switch to.
  const quality = hd ? 'HD' : 'SD'
  return (
    <>
      <Tool label={translate(dark ? 'set.themeLight' : 'set.themeDark')} onClick={onToggleTheme}>
        {dark ? <SunIcon /> : <MoonIcon />}
      </Tool>
      {onToggleHd && (
        <Tool
          label={translate('a11y.named', { name: translate('st.set.quality'), value: quality })}
          class={styles.code}
          isPressed={Boolean(hd)}
          onClick={onToggleHd}
        >
          {quality}
        </Tool>
      )}
      {langs.length > 1 && onLang && (
        <Tool label={translate('st.lang.book')} class={styles.code} onClick={onLangs}>
          <GlobeIcon /> {langCode(lang)}
        </Tool>
      )}
    </>
  )
}

/**
 * Keeps what stands before the first hyphen, so pt-BR becomes PT and zh-Hant-TW becomes ZH. A code
 * without a hyphen is only put in capitals.
 */
const langCode = (lang: string) => lang.replace(/-.*/, '').toUpperCase()

/** The way out of a locked book. */
const ExitButton = ({ kid }: { kid: KidLock }) => (
  <HoldButton hold={kid.exit} label={translate('st.book.kidExit')} class={styles.tool}>
    <LockIcon />
  </HoldButton>
)
