/** The reading menu: how this story is read, and what else can be done with it. */

import { useStore } from '../../../../core/platform/store'
import { funnelDaily } from '../../../../core/reports/funnel'
import { translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import { WandIcon } from '../../../../kit/icons'
import { LockIcon, ShareIcon, TrashIcon } from '../../../../kit/moreIcons'
import { Segmented } from '../../../../kit/Segmented'
import { Sheet } from '../../../../kit/Sheet'
import { Slider } from '../../../../kit/Slider'
import { Toggle } from '../../../../kit/Toggle'
import { ReaderPicker } from '../../voices/VoiceChoices'
import { SPEEDS } from '../engine/settings'
import { setAutoNext, useAutoNext } from '../preferences'
import styles from './BookSheets.module.css'
import { formatSpeed } from './Footer'
import { bigLetters, INK_STYLES, inkStyle } from './inkStyle'
import { LanguageChips } from './LanguageChips'
import type { BookSheetsProps } from './openSheet'
import { PicturesSection } from './PicturesSection'
import { SheetSection } from './SheetSection'

export function Menu(menu: BookSheetsProps) {
  const { inputs, place, onKid, onClose, closeFor } = menu
  const { s, bookLangs = [], onBookLang, voices, pick, onChoose, own, speed = 1, onSpeed, evening } = inputs
  const isPages = !place.isCover && !place.isEnd
  return (
    <Sheet
      title={translate('st.book.how')}
      tall="phone"
      onClose={onClose}
      footer={isPages && <KidButton onClick={() => closeFor(onKid)} />}
    >
      {bookLangs.length > 1 && onBookLang && (
        <SheetSection label={translate('st.lang.book')}>
          <div class={controls.chips}>
            <LanguageChips
              chips={bookLangs}
              lang={s.lang}
              onPick={(version) => {
                onClose()
                onBookLang(version)
              }}
            />
          </div>
        </SheetSection>
      )}
      {voices.length > 1 && (
        <SheetSection label={translate('st.order.reader')}>
          <div class={controls.chips}>
            {voices.map(([mode, label]) => (
              <button
                key={mode}
                type="button"
                class={controls.chip}
                aria-pressed={mode === pick}
                onClick={() => onChoose?.(mode)}
              >
                {label}
              </button>
            ))}
          </div>
        </SheetSection>
      )}
      {own && (
        <div class={styles.section}>
          <ReaderPicker
            family={own.family}
            casting={own.casting}
            onCast={own.onCast}
            onRecord={(slot) => closeFor(() => own.onRecord(slot))}
          />
        </div>
      )}
      {onSpeed && <SpeedSection speed={speed} onSpeed={onSpeed} />}
      {menu.canInk && <InkSection />}
      <LettersSection />
      <PicturesSection />
      {evening && (
        <SheetSection label={translate('st.more.limit')}>
          <Segmented
            class={styles.counts}
            value={evening.value}
            items={[
              ['1', '1'],
              ['2', '2'],
              ['3', '3'],
              ['', translate('st.more.any')],
            ]}
            label={translate('st.more.limit')}
            onChange={evening.set}
          />
        </SheetSection>
      )}
      {inputs.autoNext !== undefined && <AutoNextRow />}
      <Deeds {...menu} />
    </Sheet>
  )
}

function SpeedSection({ speed, onSpeed }: { speed: number; onSpeed: (speed: number) => void }) {
  const label = translate('st.book.speed')
  const speeds: readonly number[] = SPEEDS
  const at = (index: number) => speeds[index] ?? 1
  return (
    <SheetSection
      class={styles.sliding}
      label={
        <>
          {label} <b>{formatSpeed(speed)}</b>
        </>
      }
    >
      <Slider
        slim
        min={0}
        max={SPEEDS.length - 1}
        step={1}
        value={Math.max(0, speeds.indexOf(speed))}
        label={label}
        fmt={(place) => formatSpeed(at(place))}
        onChange={(place) => onSpeed(at(place))}
      />
      <div class={styles.marks} aria-hidden="true">
        {SPEEDS.map((one) => (
          <i key={one} class={one === 1 ? styles.plain : ''} />
        ))}
      </div>
    </SheetSection>
  )
}

function InkSection() {
  const label = translate('st.book.ink')
  return (
    <SheetSection label={label}>
      <Segmented
        value={useStore(inkStyle)}
        items={INK_STYLES.map((style) => [style, translate(`st.book.ink.${style}`)])}
        label={label}
        onChange={(style) => {
          inkStyle.set(style)
          funnelDaily(`st-ink-set-${style}`)
        }}
      />
    </SheetSection>
  )
}

function LettersSection() {
  const label = translate('st.book.letters')
  return (
    <section class={classes(styles.section, styles.row)}>
      <h3 class={controls.label}>{label}</h3>
      <Segmented
        class={styles.few}
        value={useStore(bigLetters)}
        items={[
          [false, translate('st.book.lettersStd')],
          [true, translate('st.book.lettersBig')],
        ]}
        label={label}
        onChange={bigLetters.set}
      />
    </section>
  )
}

function AutoNextRow() {
  const { normal } = useAutoNext()
  return (
    <div class={styles.switch}>
      <Toggle on={normal} label={translate('st.auto.title')} onChange={(on) => setAutoNext('normal', on)} />
    </div>
  )
}

/** What leads away from the page, or takes something away. */
function Deeds({ inputs, onClose, closeFor }: BookSheetsProps) {
  const { onShare, onNext, onDelete, save } = inputs
  const isKept = save?.state === 'done'
  return (
    <>
      <div class={styles.deeds}>
        {onShare && (
          <button type="button" class={controls.calm} onClick={() => closeFor(onShare)}>
            <ShareIcon />
            {translate('st.share.title')}
          </button>
        )}
        {onNext && (
          <button type="button" class={controls.calm} onClick={() => onNext()}>
            <WandIcon />
            {translate('st.player.next')}
          </button>
        )}
      </div>
      <div class={styles.removals}>
        {isKept && (
          <button
            type="button"
            onClick={() => {
              save.onForget()
              onClose()
            }}
          >
            <TrashIcon />
            {translate('st.dl.forget')}
          </button>
        )}
        {onDelete && (
          <button type="button" class={styles.never} onClick={() => closeFor(onDelete)}>
            <TrashIcon />
            {translate('st.player.delete')}
          </button>
        )}
      </div>
    </>
  )
}

const KidButton = ({ onClick }: { onClick: () => void }) => (
  <button type="button" class={classes(controls.main, styles.kid)} onClick={onClick}>
    <LockIcon />
    <span>
      {translate('st.book.kid')}
      <small>{translate('st.book.kidExit')}</small>
    </span>
  </button>
)
