/*
 * Lets the user choose a light, dark or automatic theme and, for the automatic one, what it
 * follows. The choices are read through the theme hooks and handed to the setters on the press
 * itself, with no button to confirm; only which hour is being picked is kept here. The hours
 * appear only under the automatic theme. A caller may pass its own formatHour, which must give
 * each of the 24 hours a text of its own, since the texts are the keys of the hour buttons.
 */
import { useState } from 'preact/hooks'
import { diaryDate } from '../../../core/platform/clock'
import { deviceLangs } from '../../../core/platform/device'
import { defaultUnits, formatClock } from '../../../core/platform/units'
import { currentLang, translate } from '../../../core/text/catalogue'
import {
  setNightHours,
  setTheme,
  setThemeAuto,
  useNightHours,
  useTheme,
  useThemeAuto,
} from '../../../core/theme/theme'
import controls from '../../../kit/controls.module.css'
import { DownIcon, SettingsIcon } from '../../../kit/icons'
import { MoonIcon, SunIcon } from '../../../kit/moreIcons'
import { Panel } from '../../../kit/Panel'
import { Segmented } from '../../../kit/Segmented'
import { Sheet } from '../../../kit/Sheet'
import styles from './AppearanceSheet.module.css'
import { Card, CardChoice } from './rows'

export default function AppearanceSheet({ onClose }: { onClose: () => void }) {
  return (
    <Sheet title={translate('st.set.appearance')} wide onClose={onClose}>
      <ThemePicker />
    </Sheet>
  )
}

/**
 * The items in ThemePicker are the keys of this table, and as const keeps the names as exact text
 * keys for translate.
 */
const THEMES = {
  auto: { name: 'set.themeAuto', Icon: SettingsIcon },
  light: { name: 'set.themeLight', Icon: SunIcon },
  dark: { name: 'set.themeDark', Icon: MoonIcon },
} as const

/** Day, night, or what the hour says. */
export function ThemePicker() {
  const current = useTheme()
  const label = translate('set.theme')
  return (
    <Card title={label}>
      <CardChoice
        label={label}
        value={current}
        items={['auto', 'light', 'dark']}
        class={styles.themes}
        onChange={setTheme}
        draw={(theme, isChosen) => {
          const { name, Icon } = THEMES[theme]
          return (
            <>
              <Icon lit={isChosen} />
              {translate(name)}
            </>
          )
        }}
      />
      {current === 'auto' && <AutoThemeHours />}
    </Card>
  )
}

/** What the automatic theme follows: the phone, or two hours of the day. */
export function AutoThemeHours({ formatHour = hourLabel }: { formatHour?: (hour: number) => string }) {
  const mode = useThemeAuto()
  const [from, to] = useNightHours()
  // Undefined while no hour is being picked; otherwise it names the end of the night being
  // changed, and the panel is open.
  const [edited, setEdited] = useState<'from' | 'to'>()
  const title = translate(edited === 'to' ? 'set.themePickTo' : 'set.themePickFrom')
  // The first is the hour being changed, shown as pressed; the second is the opposite end,
  // disabled so that the two can't be made equal here. With a night from 21 to 7 and its end being
  // edited, own is 7 and other is 21.
  const [own, other] = edited === 'to' ? [to, from] : [from, to]

  const pick = (hour: number) => {
    // Both ends are set together, so the untouched one is passed along as it is: picking 6 as the
    // end of a night from 21 to 7 sets 21 and 6.
    if (edited === 'to') setNightHours(from, hour)
    else setNightHours(hour, to)
    setEdited(undefined)
  }
  const hourButton = (end: 'from' | 'to', hour: number) => (
    <button
      type="button"
      class={controls.chip}
      aria-haspopup="dialog"
      aria-label={translate('a11y.named', {
        name: translate(end === 'from' ? 'set.themePickFrom' : 'set.themePickTo'),
        value: formatHour(hour),
      })}
      onClick={() => setEdited(end)}
    >
      {formatHour(hour)}
      <DownIcon />
    </button>
  )
  return (
    <div class={styles.auto}>
      <Segmented
        label={translate('set.themeAuto')}
        value={mode}
        items={[
          ['system', translate('set.themeAutoSystem')],
          ['hours', translate('set.themeAutoHours')],
        ]}
        onChange={setThemeAuto}
      />
      {mode === 'system' ? (
        <p class={styles.hint}>{translate('set.themeAutoSystemHint')}</p>
      ) : (
        <p class={styles.hours}>
          {translate('set.themeDarkFrom')} {hourButton('from', from)} {translate('set.themeDarkTo')}{' '}
          {hourButton('to', to)}
        </p>
      )}
      {edited && (
        <Panel label={title} onClose={() => setEdited(undefined)}>
          <p class={styles.pick}>{title}</p>
          <div class={styles.clock}>
            {Array.from({ length: 24 }, (_, hour) => (
              <button
                key={formatHour(hour)}
                type="button"
                class={controls.chip}
                aria-pressed={hour === own}
                disabled={hour === other}
                onClick={() => pick(hour)}
              >
                {formatHour(hour)}
              </button>
            ))}
          </div>
        </Panel>
      )}
    </div>
  )
}

/** Any day: only the hour is shown. */
const hourLabel = (hour: number): string =>
  formatClock(diaryDate(2026, 0, 1, hour), defaultUnits(deviceLangs()), currentLang)
