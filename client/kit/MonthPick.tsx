/*
 * Draws a calendar for picking a day, with views of months and years for reaching distant dates. A
 * press on the title leads from days to months and on to years; choosing a year leads back to the
 * months, and choosing a month reports its first day and returns to the days. The shown month
 * belongs to the caller, who has to answer onMonth with a new `month`; only the view, the browsed
 * year and the page of years are kept here. Limits and marks are compared as texts, which works
 * because day keys run from year to day.
 */
import { useState } from 'preact/hooks'
import { todayKey } from '../core/platform/clock'
import { localDayKey } from '../core/platform/localDay'
import { monthGrid, weekStartOf } from '../core/platform/months'
import { capitalize, currentLang, intlLocale, translate } from '../core/text/catalogue'
import { classes } from './classes'
import controls from './controls.module.css'
import { NextIcon } from './icons'
import styles from './MonthPick.module.css'
import { PrevIcon } from './moreIcons'
import { RoundButton } from './RoundButton'

/**
 * Also the step of the arrows in the years view, so that neighbouring pages neither overlap nor
 * leave a gap.
 */
const YEARS_A_PAGE = 12
const MONTHS = Array.from({ length: 12 }, (_, month) => month)
/** A Sunday; the days after it give the names of the week. */
const SUNDAY = { year: 2026, month: 7, day: 2 }

type MonthPickProps = {
  /** Any date inside the month to show. */
  month: Date
  /** Absent, the month stays: there are neither arrows nor the views of months and years. */
  onMonth?: (firstDay: Date) => void
  /** Day keys, both included. */
  min?: string
  max?: string
  sel?: string
  /**
   * The ends of a chosen range; the days between them are marked only when both are given.
   */
  from?: string
  to?: string
  /** The days that have entries. */
  dots?: ReadonlySet<string>
  onDay: (day: string) => void
}

/** A month's calendar, from which other months and years can be reached. */
export function MonthPick(props: MonthPickProps) {
  const { month, onMonth } = props
  const [view, setView] = useState<'days' | 'months' | 'years'>('days')
  // The year that the months view shows. It can move away from `month` while somebody browses, and
  // nothing is reported until a month is chosen.
  const [year, setYear] = useState(month.getFullYear())
  // Stands below the hooks, which have to run in the same order on every render, with or without
  // onMonth.
  if (!onMonth) return <Days {...props} />

  if (view === 'months')
    return (
      <Months
        {...props}
        year={year}
        onYear={setYear}
        onYears={() => setView('years')}
        onMonth={(firstDay) => {
          onMonth(firstDay)
          setView('days')
        }}
      />
    )

  if (view === 'years')
    return (
      <Years
        {...props}
        year={year}
        onBack={() => setView('months')}
        onYear={(chosen) => {
          setYear(chosen)
          setView('months')
        }}
      />
    )

  // An empty `min` sorts before every key, and '9999' after all keys up to the year 9998. The
  // arrows compare whole months: with a `min` of 2026-10-05, October 2026 has no way back, though
  // it begins before that day.
  const { min = '', max = '9999' } = props
  const title = monthTitle(month)
  // Counts from the first of the month: one month on from 31 January would otherwise be 31
  // February, which Date turns into March. A step past December or January changes the year by
  // itself.
  const aside = (step: number) => new Date(month.getFullYear(), month.getMonth() + step, 1)
  return (
    <div class={styles.views}>
      <Row
        title={title}
        name={translate('a11y.beside', { name: title, more: translate('date.pickMonth') })}
        onTitle={() => {
          // Earlier browsing may have left another year behind; the months open at the year on
          // show.
          setYear(month.getFullYear())
          setView('months')
        }}
        onPrevious={min.slice(0, 7) < monthKey(month) ? () => onMonth(aside(-1)) : undefined}
        onNext={max.slice(0, 7) > monthKey(month) ? () => onMonth(aside(1)) : undefined}
      />
      <Days {...props} />
    </div>
  )
}

function Days({ month, min = '', max = '9999', sel, from, to, dots, onDay }: MonthPickProps) {
  const firstWeekday = weekStartOf(currentLang)
  const today = todayKey()
  const weekday = long({ weekday: 'short' })
  const dayName = long({ day: 'numeric', month: 'long', year: 'numeric' })

  function look(day: string): string {
    if (day === from || day === to)
      return [styles.edge, day === from && styles.from, day === to && styles.to].join(' ')
    // Both ends are left out here, as they have the edge style: from 2026-10-05 to 2026-10-08,
    // this marks the 6th and the 7th.
    return from && to && day > from && day < to ? (styles.between ?? '') : ''
  }

  return (
    <>
      <div class={styles.week} aria-hidden="true">
        {Array.from({ length: 7 }, (_, index) => {
          // With a week that starts on Monday (1), index 0 gives 3 August 2026, a Monday, and
          // index 6 wraps round to 2 August, the Sunday.
          const date = new Date(SUNDAY.year, SUNDAY.month, SUNDAY.day + ((firstWeekday + index) % 7))
          return <span key={date.getDay()}>{weekday.format(date)}</span>
        })}
      </div>
      <div class={styles.days}>
        {monthGrid(month.getFullYear(), month.getMonth(), firstWeekday).map((date) => {
          const day = localDayKey(date)
          // The grid also holds days of the neighbouring months. They become empty cells, which
          // keep the first of the month under its weekday.
          if (date.getMonth() !== month.getMonth()) return <span key={day} />
          const isFilled = dots?.has(day)
          const name = dayName.format(date)
          return (
            <button
              key={day}
              type="button"
              class={look(day)}
              disabled={day < min || day > max}
              aria-pressed={day === sel || day === from || day === to}
              aria-current={day === today ? 'date' : undefined}
              aria-label={isFilled ? translate('a11y.beside', { name, more: translate('cal.filled') }) : name}
              onClick={() => onDay(day)}
            >
              {date.getDate()}
              {isFilled && <i />}
            </button>
          )
        })}
      </div>
    </>
  )
}

type MonthsProps = MonthPickProps & {
  year: number
  onYear: (year: number) => void
  onYears: () => void
  onMonth: (firstDay: Date) => void
}

function Months({ month, year, min = '', max = '9999', onYear, onYears, onMonth }: MonthsProps) {
  const short = long({ month: 'short' })
  return (
    <div class={styles.views}>
      <Row
        title={String(year)}
        name={translate('a11y.beside', { name: year, more: translate('date.pickYear') })}
        onTitle={onYears}
        onPrevious={min && year <= yearOf(min) ? undefined : () => onYear(year - 1)}
        onNext={year >= yearOf(max) ? undefined : () => onYear(year + 1)}
      />
      <div class={styles.ofThree}>
        {MONTHS.map((index) => {
          const firstDay = new Date(year, index, 1)
          // Only `min` has to be cut to its month. A text sorts after its own beginning, so
          // '2026-10' is less than '2026-10-05' and would be disabled, while a `max` of
          // '2026-10-15' leaves October open as it is.
          const key = monthKey(firstDay)
          return (
            <button
              key={key}
              type="button"
              disabled={key < min.slice(0, 7) || key > max}
              aria-pressed={key === monthKey(month)}
              aria-label={monthTitle(firstDay)}
              onClick={() => onMonth(firstDay)}
            >
              {capitalize(short.format(firstDay).replace(/\.$/, ''))}
            </button>
          )
        })}
      </div>
    </div>
  )
}

type YearsProps = MonthPickProps & { year: number; onBack: () => void; onYear: (year: number) => void }

function Years({ year, min, max, onBack, onYear }: YearsProps) {
  // Worked out once, when the view opens; from then on only the arrows turn the page. `min` and
  // `max` get no defaults here, because firstOfPage treats an absent limit differently.
  const [first, setFirst] = useState(() => firstOfPage(year, min, max))
  const last = first + YEARS_A_PAGE - 1
  const span = `${first}–${last}`
  return (
    <div class={styles.views}>
      <Row
        title={span}
        name={translate('a11y.beside', { name: span, more: translate('date.pickMonth') })}
        onTitle={onBack}
        onPrevious={min && first <= yearOf(min) ? undefined : () => setFirst(first - YEARS_A_PAGE)}
        onNext={max && last >= yearOf(max) ? undefined : () => setFirst(first + YEARS_A_PAGE)}
      />
      <div class={styles.ofThree}>
        {Array.from({ length: YEARS_A_PAGE }, (_, index) => first + index).map((option) => (
          <button
            key={option}
            type="button"
            disabled={(min && option < yearOf(min)) || (max && option > yearOf(max)) ? true : undefined}
            aria-pressed={option === year}
            onClick={() => onYear(option)}
          >
            {option}
          </button>
        ))}
      </div>
    </div>
  )
}

/** The page of twelve years that holds a year; the newest allowed year ends its page. */
export function firstOfPage(year: number, min?: string, max?: string): number {
  // Pages are counted from `max` if there is one, else from `min`. With neither, the year comes
  // fifth on its page.
  const start = max ? yearOf(max) - YEARS_A_PAGE + 1 : min ? yearOf(min) : year - 4
  // Rounding down also serves years before `start`: with a `max` in 2026 it is 2015, and 2010
  // gives -5 / 12, rounded to -1, so the page is 2003 to 2014.
  return start + Math.floor((year - start) / YEARS_A_PAGE) * YEARS_A_PAGE
}

type RowProps = {
  title: string
  name: string
  onTitle: () => void
  /**
   * Left out when `min` allows nothing earlier, as onNext is when `max` allows nothing later.
   */
  onPrevious?: () => void
  onNext?: () => void
}

function Row({ title, name, onTitle, onPrevious, onNext }: RowProps) {
  return (
    <div class={styles.row}>
      <RoundButton name={translate('a11y.back')} onClick={onPrevious}>
        <PrevIcon />
      </RoundButton>
      <button type="button" class={classes(controls.title, styles.month)} aria-label={name} onClick={onTitle}>
        <span aria-live="polite">{title}</span>
      </button>
      <RoundButton name={translate('a11y.next')} onClick={onNext}>
        <NextIcon />
      </RoundButton>
    </div>
  )
}

const long = (options: Intl.DateTimeFormatOptions) => new Intl.DateTimeFormat(intlLocale, options)

/** "Октябрь 2026", without the word for "year" that some locales put after it. */
function monthTitle(month: Date): string {
  const parts = long({ month: 'long', year: 'numeric' }).formatToParts(month)
  // Only a literal at the very end goes, like the "г." in Russian; the space between month and
  // year is a literal too and stays.
  if (parts.at(-1)?.type === 'literal') parts.pop()
  return capitalize(parts.map((part) => part.value).join(''))
}

const monthKey = (date: Date) => localDayKey(date).slice(0, 7)
const yearOf = (day: string) => Number(day.slice(0, 4))
