/*
 * Draws the controls over a look that it does not hold: they hand onLook just the fields they
 * change, and the pressed state is read from the look that comes back. The language goes its own
 * way through onLang, as it is no part of the look but calls for another version of the story. The
 * labels are chosen once, when the module loads.
 */
import { isLanguage, LANGUAGE_NAMES } from '../../../../shared/i18n/languages'
import { currentLang, translate } from '../../../core/text/catalogue'
import { Segmented } from '../../../kit/Segmented'
import { isBookStory } from '../player/state'
import type { DeviceName } from './deviceFrames'
import type { SharedStory } from './sharedStory'
import styles from './Toolbar.module.css'

export type Look = {
  device: DeviceName
  isTurned: boolean
  /**
   * auto follows whatever holds without an override; the owner passes it on as null.
   */
  theme: 'light' | 'dark' | 'auto'
  /** Pictures and films in their large size. */
  hd: boolean
}

/** Presenters read Russian or English. */
const isRussian = currentLang === 'ru'
const TURN = isRussian ? 'Повернуть' : 'Rotate'
const QUALITY = isRussian ? 'Качество картинок и видео' : 'Picture and video quality'
/**
 * The const assertion keeps each first item a literal, so it fits the device in Look; as plain
 * strings they would not.
 */
const DEVICES = [
  ['tablet', isRussian ? 'Планшет' : 'Tablet'],
  ['phone', isRussian ? 'Телефон' : 'Phone'],
  ['duo', 'iPhone Duo'],
] as const
const THEMES = [
  ['light', isRussian ? 'День' : 'Day'],
  ['dark', isRussian ? 'Ночь' : 'Night'],
  ['auto', isRussian ? 'Авто' : 'Auto'],
] as const
/**
 * The values are real booleans, so the chosen one goes into hd without being converted.
 */
const QUALITIES = [
  [true, 'HD'],
  [false, 'SD'],
] as const

type ToolbarProps = {
  shared: SharedStory
  look: Look
  onLook: (changes: Partial<Look>) => void
  onLang: (lang: string) => void
}

/**
 * Choosing a device also sets it the way the story needs: upright for a book, on its side for a
 * play story. A book turned on the tablet is upright again after a press on the phone, and so it
 * is after a press on the tablet itself. The theme and the quality stay.
 */
export function Toolbar({ shared: { story, lang, langs }, look, onLook, onLang }: ToolbarProps) {
  return (
    <div class={styles.toolbar}>
      <h1 title={story.title}>{story.title}</h1>
      <fieldset>
        {DEVICES.map(([device, name]) => (
          <button
            key={device}
            type="button"
            aria-pressed={device === look.device}
            onClick={() => onLook({ device, isTurned: !isBookStory(story) })}
          >
            {name}
          </button>
        ))}
        <button type="button" onClick={() => onLook({ isTurned: !look.isTurned })}>
          {TURN}
        </button>
      </fieldset>
      <fieldset>
        {THEMES.map(([theme, name]) => (
          <button
            key={theme}
            type="button"
            aria-pressed={theme === look.theme}
            onClick={() => onLook({ theme })}
          >
            {name}
          </button>
        ))}
      </fieldset>
      <Segmented
        class={styles.quality}
        value={look.hd}
        items={QUALITIES}
        label={QUALITY}
        onChange={(hd) => onLook({ hd })}
      />
      {langs.length > 1 && (
        <select
          aria-label={translate('st.lang.book')}
          value={lang}
          onChange={({ currentTarget }) => onLang(currentTarget.value)}
        >
          {langs.map((one) => (
            <option key={one} value={one}>
              {isLanguage(one) ? LANGUAGE_NAMES[one] : one}
            </option>
          ))}
        </select>
      )}
    </div>
  )
}
