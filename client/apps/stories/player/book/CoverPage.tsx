/** What stands on the cover of a book: its words, and the ways to begin. */

import { joinNames, translate } from '../../../../core/text/catalogue'
import { answerFirst } from '../../../../kit/answerFirst'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import { CheckIcon } from '../../../../kit/icons'
import { lazyPart } from '../../../../kit/lazyPart'
import { useMediaQuery, WIDER_LANDSCAPE } from '../../../../kit/mediaQuery'
import { LampIcon, ReadIcon } from '../../../../kit/moreIcons'
import { usePageFocus } from '../../../../kit/pageFocus'
import { heardIds } from '../../content/heard'
import styles from './CoverPage.module.css'
import { ListenIcon } from './Footer'
import { LanguageChips } from './LanguageChips'
import { isPlayable, type Playable } from './listening'
import type { Place } from './place'
import type { BookProps } from './props'
import { type Status, StatusLines } from './StatusLines'
import type { SlowNoticeProps } from './slowLine'

const SlowCard = lazyPart(() => import('./SlowNotice').then((module) => module.SlowCard))

type InSeries = Pick<BookProps, 's' | 'onPart'>

type CoverInputs = InSeries &
  Status &
  SlowNoticeProps &
  Playable &
  Pick<BookProps, 'worldRow' | 'bookLangs' | 'onBookLang' | 'noMenu' | 'startLayout'>

type CoverPageProps = {
  inputs: CoverInputs
  place: Place
  isKid: boolean
  onListen: () => void
  onLight?: () => void
}

/** With more parts than this only their numbers fit. */
const NAMED_PARTS = 4

export const hasSeriesBar = ({ s, onPart }: InSeries) =>
  Boolean(onPart && s.series && s.series.parts.length > 1)

export function CoverPage(cover: CoverPageProps) {
  const { inputs, isKid } = cover
  const { s, onPart, worldRow } = inputs
  const heading = usePageFocus<HTMLHeadingElement>()
  const isStartBeside = useMediaQuery(WIDER_LANDSCAPE)
  const heroes = (s.cast ?? []).filter((member) => member.kind === 'hero').map((member) => member.name)
  const length = translate('st.min', { n: s.minutes })
  return (
    <>
      <main class={styles.words}>
        {onPart && s.series && <p class={classes(controls.label, styles.series)}>{seriesLine(s.series)}</p>}
        <h1 ref={heading} lang={s.lang} dir="auto" tabIndex={-1}>
          {s.title}
        </h1>
        {s.summary && (
          <p class={styles.summary} lang={s.lang} dir="auto">
            {withWholeWords(s.summary)}
          </p>
        )}
        <p class={styles.meta}>{heroes.length > 0 ? `${length} · ${joinNames(heroes)}` : length}</p>
        {!isKid && worldRow}
        {isStartBeside && <StartBlock {...cover} />}
      </main>
      {!isStartBeside && <StartBlock {...cover} />}
    </>
  )
}

/** A short word keeps its hyphen and what follows on the same line. */
const withWholeWords = (text: string) => text.replace(/(?<=\p{L})-(?=\p{L})/gu, '-\u2060')

function seriesLine({ title, part, parts }: NonNullable<BookProps['s']['series']>): string {
  return parts.length === 1 ? `${title} · ${translate('st.series.part', { n: part })}` : title
}

function StartBlock({ inputs, place, isKid, onListen, onLight }: CoverPageProps) {
  const { s, bookLangs = [], onBookLang, noMenu, startLayout = 'stack' } = inputs
  const isSeries = hasSeriesBar(inputs)
  return (
    <div class={styles.start}>
      {!isKid && !noMenu && inputs.slowBanner && <SlowCard {...inputs} />}
      {isSeries && <SeriesBar inputs={inputs} />}
      {!isSeries && bookLangs.length > 1 && onBookLang && (
        <fieldset class={styles.langs} aria-label={translate('st.lang.book')}>
          <LanguageChips chips={bookLangs} lang={s.lang} onPick={onBookLang} />
        </fieldset>
      )}
      <StatusLines inputs={inputs} isKid={isKid} hasNoPictures={false} />
      <div class={styles.buttons} data-layout={onLight ? startLayout : 'pair'}>
        <button
          type="button"
          class={classes(controls.main, styles.play)}
          disabled={!isPlayable(inputs)}
          onClick={() => onListen()}
        >
          <ListenIcon inputs={inputs} isAlong={false} />
          {translate('st.player.play')}
        </button>
        <button
          type="button"
          class={classes(controls.calm, styles.read)}
          onClick={answerFirst(place.openPages)}
        >
          <ReadIcon />
          {translate('st.book.read')}
        </button>
        {onLight && (
          <button
            type="button"
            class={classes(controls.calm, styles.light)}
            aria-label={translate('snd.light')}
            onClick={answerFirst(onLight)}
          >
            <LampIcon />
            <span>{translate('snd.light')}</span>
          </button>
        )}
      </div>
    </div>
  )
}

/** The parts of a series: heard ones are ticked, the present one is raised. */
function SeriesBar({ inputs: { s, onPart } }: { inputs: InSeries }) {
  if (!s.series) return null
  const heard = new Set(heardIds())
  const { part, parts } = s.series
  return (
    <fieldset class={styles.parts} aria-label={translate('st.series.parts')}>
      {parts.map(({ id, title }, index) => {
        const isCurrent = index + 1 === part
        const name = translate('st.series.part', { n: index + 1 })
        return (
          <button
            key={id}
            type="button"
            aria-pressed={isCurrent}
            aria-label={`${name} · ${title}`}
            onClick={() => !isCurrent && onPart?.(id)}
          >
            {heard.has(id) && !isCurrent && <CheckIcon />}
            {parts.length > NAMED_PARTS ? index + 1 : name}
          </button>
        )
      })}
    </fieldset>
  )
}
