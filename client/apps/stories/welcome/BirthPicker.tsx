/*
 * Leads through year, month and day as three stages, with a pill for each that shows the choice
 * and leads back to it. The year and the month live here as a draft, while the full date belongs
 * to the parent: it comes in as `born` and goes out through `onBorn` once a day is pressed.
 * Changing the year or the month therefore doesn't touch the parent's date until a new day is
 * chosen.
 */
import { useState } from 'preact/hooks'
import { todayKey } from '../../../core/platform/clock'
import { diaryDayKey, minBirthDay, parseDay } from '../../../core/platform/days'
import { capitalize, intlLocale, type TextKey, translate } from '../../../core/text/catalogue'
import { NextIcon } from '../../../kit/icons'
import { MonthPick } from '../../../kit/MonthPick'
import { usePageFocus } from '../../../kit/pageFocus'
import styles from './BirthPicker.module.css'

const YEARS = 9
const MONTHS = Array.from({ length: 12 }, (_, month) => month)

type Stage = 'year' | 'month' | 'day'

const STAGE_NAMES = { year: 'date.y', month: 'date.m', day: 'date.d' } as const

type BirthPickerProps = {
  /** A day key, or nothing yet. */
  born: string
  onBorn: (day: string) => void
}

/** A birth date in three taps: the year, the month, the day. */
export function BirthPicker({ born, onBorn }: BirthPickerProps) {
  const date = born ? parseDay(born) : undefined
  // A known date opens on its own month, with all three pills filled. The initial values are read
  // once, so a later `born` doesn't move the stage, the year or the month.
  const [stage, setStage] = useState<Stage>(date ? 'day' : 'year')
  const [year, setYear] = useState(date?.getFullYear())
  const [month, setMonth] = useState(date?.getMonth())
  const choices = usePageFocus<HTMLFieldSetElement>(stage, true)
  // Day keys are compared as strings, which works because the year comes first and months and days
  // have two digits. A year or a month is disabled only if it lies wholly outside the range: its
  // last day before `min`, or its first after `max`. Day 0 of the following month gives the last
  // day of a month, also for December.
  const min = minBirthDay()
  const max = todayKey()
  const monthName = new Intl.DateTimeFormat(intlLocale, { month: 'long' })
  // Only the month is formatted, so the year doesn't matter; the 1st exists in every month.
  const nameOf = (index: number) => capitalize(monthName.format(new Date(2024, index, 1)))
  // Tells whether the draft still points at the month of `born`. With 14 May 2021 given and 2022
  // pressed, the years differ, so the old 14 is neither shown in the pill nor marked among the
  // days. Before anything is chosen all parts are `undefined` and this is true, but then there is
  // no day to show.
  const isBornHere = date?.getFullYear() === year && date?.getMonth() === month

  return (
    <div class={styles.picker}>
      <div class={styles.stages}>
        <Pill
          unit={STAGE_NAMES.year}
          value={year}
          isCurrent={stage === 'year'}
          onPress={() => setStage('year')}
        />
        <NextIcon />
        <Pill
          unit={STAGE_NAMES.month}
          value={month === undefined ? undefined : nameOf(month)}
          isCurrent={stage === 'month'}
          isDisabled={year === undefined}
          onPress={() => setStage('month')}
        />
        <NextIcon />
        <Pill
          unit={STAGE_NAMES.day}
          value={isBornHere ? date?.getDate() : undefined}
          isCurrent={stage === 'day'}
          isDisabled={month === undefined}
          onPress={() => setStage('day')}
        />
      </div>

      <fieldset
        ref={choices}
        class={stage === 'day' ? styles.days : styles.choices}
        aria-label={capitalize(translate(STAGE_NAMES[stage]))}
        tabIndex={-1}
      >
        {stage === 'year' &&
          lastYears().map((choice) => (
            <button
              key={choice}
              type="button"
              aria-pressed={choice === year}
              disabled={`${choice}-12-31` < min || `${choice}-01-01` > max}
              onClick={() => {
                setYear(choice)
                // The month chosen before may be out of range in the new year, so it has to be
                // picked again; until then the day pill stays disabled.
                setMonth(undefined)
                setStage('month')
              }}
            >
              {choice}
            </button>
          ))}
        {stage === 'month' &&
          year !== undefined &&
          MONTHS.map((choice) => (
            <button
              key={choice}
              type="button"
              aria-pressed={choice === month}
              disabled={
                diaryDayKey(new Date(year, choice + 1, 0)) < min ||
                diaryDayKey(new Date(year, choice, 1)) > max
              }
              onClick={() => {
                setMonth(choice)
                setStage('day')
              }}
            >
              {nameOf(choice)}
            </button>
          ))}
        {stage === 'day' && year !== undefined && month !== undefined && (
          <MonthPick
            month={new Date(year, month, 1)}
            min={min}
            max={max}
            sel={isBornHere ? born : undefined}
            onDay={onBorn}
          />
        )}
      </fieldset>
    </div>
  )
}

/** This year and those before it, the newest first. */
function lastYears(): number[] {
  const thisYear = parseDay(todayKey()).getFullYear()
  // For 2025 and nine years this gives 2025 down to 2017.
  return Array.from({ length: YEARS }, (_, back) => thisYear - back)
}

type PillProps = {
  unit: TextKey
  /**
   * Missing means not chosen yet: the pill then shows the name of its unit and goes without the
   * `full` style.
   */
  value?: string | number
  isCurrent: boolean
  isDisabled?: boolean
  onPress: () => void
}

function Pill({ unit, value, isCurrent, isDisabled, onPress }: PillProps) {
  // Also goes into the label for screen readers, so an empty pill names its unit there twice.
  const text = value ?? translate(unit)
  return (
    <button
      type="button"
      class={value === undefined ? undefined : styles.full}
      aria-current={isCurrent ? 'step' : undefined}
      aria-label={translate('a11y.named', { name: capitalize(translate(unit)), value: text })}
      disabled={isDisabled}
      onClick={onPress}
    >
      {text}
    </button>
  )
}
