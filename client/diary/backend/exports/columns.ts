/** What each kind of record shows in a table. */

import { DAY_MS } from '../../../core/platform/spans'
import {
  lengthUnit,
  smallWeightUnit,
  type UnitSpec,
  volumeUnit,
  weightUnit,
} from '../../../core/platform/units'
import type { Kind } from '../../../core/storage/diary'
import { hasTextKey } from '../../../core/text/catalogue'
import { activityTitle } from '../../rules/activities'
import { diaperLabel, stoolText } from '../../rules/diapers'
import { TEMPERATURE_PLACES, temperatureText } from '../../rules/health'
import { isAirTummy, MOOD_CAUSES, MOODS, TUMMY_PLACES } from '../../rules/marks'
import { halfSpoonText, isWater, mealDishNames, portionGrams } from '../../rules/meals'
import { nightSessions } from '../../rules/nights'
import type {
  Diaper,
  Feeding,
  HealthEntry,
  Mark,
  Portion,
  Pumping,
  Sleep,
  Solid,
  Vaccination,
  Weight,
} from '../../rules/records'
import { instantOf, isoOf } from '../../rules/records'
import { spitUpLabel, symptomLabel } from '../../rules/symptoms'
import { type WornItem, wearMarkLabel } from '../../rules/wear'
import { MILESTONE_SKILLS } from '../../tables/milestoneSkills'
import { type DiaryTextKey, diaryText } from '../../texts'
import type { Milestone } from '../development'
import type { RowOf } from '../draft'
import { type Cell, made, minutesCell } from './cells'
import { type ExportZone, wallInstant, zoneParts } from './zone'

/** Who reads the table, and where. */
export type Reader = {
  lang: string
  units: unknown
  zone: ExportZone
  /**
   * The real instant in ms. The sleeps table shifts it to the reader's wall clock itself.
   */
  now: number
  /** What the child wears, for the names of its marks. */
  wear: readonly WornItem[] | null | undefined
}

type Say = (key: Parameters<typeof diaryText>[1], values?: Record<string, string | number>) => string

/**
 * Binds the language, units and zone of one reader, so that the columns below need not pass them
 * on. The heading and the numbers of a column get the same unit, which keeps them in agreement.
 */
function toolsFor({ lang, units, zone }: Reader) {
  const say: Say = (key, values) => diaryText(lang, key, values)
  const partsOf = (time: unknown) => {
    const instant = instantOf(time)
    // A missing or unreadable time gives no parts, which the callers turn into empty cells.
    return Number.isNaN(instant) ? undefined : zoneParts(zone, instant)
  }
  return {
    say,
    volume: volumeUnit(units),
    /** A day and a time. */
    when(time: unknown): Cell[] {
      const parts = partsOf(time)
      // Gives two cells even without a time, to match the two of whenHead. A single null would
      // shift the rest of the row to the left.
      return parts ? [made(parts.day), made(`${parts.hh}:${parts.mm}`)] : [null, null]
    },
    whenHead: [say('csv.date'), say('csv.time')],
    /** The time alone, with its day from 24 hours after the start on: before, nobody can take it for another. */
    clock(time: unknown, start?: unknown): Cell {
      const parts = partsOf(time)
      if (!parts) return null
      // Measured between the instants, not by the calendar: from 20:00 to 06:30 the next morning
      // is 10.5 hours and shows the time alone, while an end at 20:00 the next day is exactly 24
      // hours later and gets its day. An unreadable start compares as false, so the day is left
      // out.
      const isLater = start !== undefined && instantOf(time) - instantOf(start) >= DAY_MS
      return made(`${isLater ? `${parts.day} ` : ''}${parts.hh}:${parts.mm}`)
    },
    col: (key: DiaryTextKey, { unit }: UnitSpec) => (unit ? `${say(key)}, ${say(unit)}` : say(key)),
    // Zero is a value and is shown; only a missing number leaves the cell empty. As made text, a
    // number with a leading minus gets no apostrophe from the formula guard.
    num: (value: number | null | undefined, unit: UnitSpec): Cell =>
      typeof value === 'number' ? made(unit.format(unit.fromStore(value), lang)) : null,
  }
}
type Tools = ReturnType<typeof toolsFor>

/**
 * The head and the cells of a row must agree in number and order. The types don't check this, so a
 * new column has to be added to both at the same place.
 */
type Columns<Row> = { head: Cell[]; row: (row: Row, index: number) => Cell[] }

/**
 * In ms. An unreadable time makes this NaN, which minutesCell turns into an empty cell.
 */
const lengthOf = (start: unknown, end: unknown) => instantOf(end) - instantOf(start)
/**
 * Leaves out empty parts together with their separator, so a note without a cause stands alone.
 */
const joined = (...parts: (string | null | undefined | false)[]) => parts.filter(Boolean).join(' · ')

function feedings({ say, when, whenHead, col, num, volume }: Tools): Columns<Feeding> {
  // Only breast feedings are told by their kind. The others are told by the way the milk was
  // given, with the bottle as the fallback.
  const fedBy = ({ kind, via }: Feeding) => {
    if (kind === 'breast') return say('csv.breast')
    return via === 'tube' ? say('hist.viaTube') : say('csv.bottle')
  }
  const minutes = say('row.minutes')
  return {
    head: [
      ...whenHead,
      say('csv.with'),
      col('csv.volume', volume),
      say('csv.inBottle'),
      say('csv.side'),
      say('csv.durationMin'),
      `${say('csv.leftCol')}, ${minutes}`,
      `${say('csv.rightCol')}, ${minutes}`,
      col('csv.flush', volume),
      say('fld.note'),
    ],
    row(feeding) {
      const { kind, startedAt, endedAt, durationMs, milk, side } = feeding
      // A bottle with both times is measured between them, so 19:30 to 20:00 gives 30 minutes. A
      // breast feeding can be paused, so its stored duration is used and not the span from start
      // to end.
      const isTimed = kind !== 'breast' && startedAt && endedAt
      return [
        ...when(feeding.at),
        fedBy(feeding),
        num(feeding.amountMl, volume),
        milk && say(milk === 'formula' ? 'milk.formula' : 'milk.expressed'),
        side && say(`side.${side}`),
        minutesCell(isTimed ? lengthOf(startedAt, endedAt) : durationMs),
        minutesCell(feeding.leftMs),
        minutesCell(feeding.rightMs),
        num(feeding.waterMl, volume),
        feeding.note,
      ]
    },
  }
}

function sleeps({ say, when, clock }: Tools, reader: Reader, rows: readonly Sleep[]): Columns<Sleep> {
  // Whether a sleep was a night's depends on the clock that the reader sees.
  const onWall = (time: Sleep['startedAt']) =>
    time && (isoOf(wallInstant(reader.zone, instantOf(time))) ?? time)
  // Copies for the night rules alone, with their times moved to the reader's wall clock. The cells
  // below use the original rows, because clock() and when() apply the zone themselves and would
  // otherwise shift the times twice.
  const readable = rows.map((row, index) => ({
    id: row.id ?? String(index),
    kind: row.kind,
    startedAt: onWall(row.startedAt),
    endedAt: onWall(row.endedAt),
  }))
  // Nights are found from all rows together, since one night can hold several sleeps. The present
  // moment is shifted like the rows, so that they can be compared.
  const nights = new Set(
    nightSessions(readable, wallInstant(reader.zone, reader.now)).flatMap((night) =>
      night.rows.map(({ id }) => id),
    ),
  )
  return {
    head: [
      say('csv.date'),
      say('csv.fellAsleep'),
      say('csv.wokeUp'),
      say('csv.durationMin'),
      say('csv.sleepKind'),
      say('fld.note'),
    ],
    // A sleep that still goes on has neither an end nor a length. The index stands in for a
    // missing id exactly as in the copies above; if the two differed, a night's sleep would be
    // listed as a day's.
    row: ({ id, startedAt, endedAt, note }, index) => [
      when(startedAt)[0],
      clock(startedAt),
      endedAt ? clock(endedAt, startedAt) : null,
      endedAt ? minutesCell(lengthOf(startedAt, endedAt)) : null,
      say(nights.has(id ?? String(index)) ? 'sleep.kindNight' : 'sleep.kindDay'),
      note,
    ],
  }
}

const diapers = ({ say, when, whenHead }: Tools, { lang }: Reader): Columns<Diaper> => ({
  head: [...whenHead, say('csv.what'), say('csv.stool'), say('fld.note')],
  row: (diaper) => [
    ...when(diaper.at),
    // German nouns keep their capital.
    lang === 'de' ? diaperLabel(lang, diaper) : diaperLabel(lang, diaper).toLocaleLowerCase(lang),
    stoolText(lang, diaper),
    diaper.note,
  ],
})

function weights({ say, when, whenHead, col, num }: Tools, { units }: Reader): Columns<Weight> {
  // Chosen once for the heading and the cells. Height and head share the length unit, and a
  // measure that wasn't taken leaves its cell empty.
  const weight = weightUnit(units)
  const length = lengthUnit(units)
  return {
    head: [
      ...whenHead,
      col('fld.weight', weight),
      col('fld.height', length),
      col('fld.head', length),
      say('fld.note'),
    ],
    row: ({ at, grams, heightMm, headMm, note }) => [
      ...when(at),
      num(grams, weight),
      num(heightMm, length),
      num(headMm, length),
      note,
    ],
  }
}

const pumpings = ({ say, when, whenHead, col, num, volume }: Tools): Columns<Pumping> => ({
  head: [
    ...whenHead,
    col('csv.leftCol', volume),
    col('csv.rightCol', volume),
    col('csv.totalCol', volume),
    say('csv.durationMin'),
    say('fld.note'),
  ],
  // The total is the stored one and isn't added up from the sides, so it can be there when they
  // are not.
  row: ({ at, leftMl, rightMl, totalMl, durationMs, note }) => [
    ...when(at),
    num(leftMl, volume),
    num(rightMl, volume),
    num(totalMl, volume),
    minutesCell(durationMs),
    note,
  ],
})

/**
 * The satisfies clause makes a new cause without a text a type error here.
 */
const CAUSE_TEXTS = {
  sleepy: 'mood.causeSleepy',
  teeth: 'mood.causeTeeth',
  hungry: 'mood.causeHungry',
  tummy: 'mood.causeTummy',
} as const satisfies Record<(typeof MOOD_CAUSES)[number], DiaryTextKey>

/** What a mark says it was. */
export function markLabel(mark: Mark, lang: string, wear: Reader['wear']): string {
  // Built anew and not taken from toolsFor, because this function can be called without a whole
  // reader.
  const say: Say = (key, values) => diaryText(lang, key, values)
  const { kind, name } = mark
  // Stored values are looked up in the known list first, so that an unknown mood never becomes
  // part of a text key.
  const mood = MOODS.find((one) => one === mark.mood)
  if (kind === 'mood' && mood) return say(`mood.${mood}`)
  if (kind === 'exercise') return name || say('ex.title')
  if (kind === 'wear') return wearMarkLabel(lang, name ?? '', wear)
  if (kind === 'activity') return activityTitle(lang, name)
  if (kind === 'meal') return name ?? ''
  if (isAirTummy(mark)) return say('tummy.air')
  // A known place is added to the label. With an unknown one, or none, a tummy mark reaches the
  // last line and gets the plain word.
  const place = TUMMY_PLACES.find((one) => one === name)
  if (kind === 'tummy' && place) return joined(say('csv.tummy'), say(`tummy.${place}`))
  if (kind === 'bath') return say('csv.bath')
  return say(kind === 'walk' ? 'csv.walk' : 'csv.tummy')
}

const marks = ({ say, when, whenHead }: Tools, { lang, wear }: Reader): Columns<Mark> => ({
  head: [...whenHead, say('csv.what'), say('csv.durationMin'), say('fld.note')],
  row(mark) {
    // The cause has no column of its own: it goes in front of the note, and an unknown one is left
    // out.
    const cause = MOOD_CAUSES.find((one) => one === mark.cause)
    return [
      ...when(mark.at),
      markLabel(mark, lang, wear),
      minutesCell(mark.durationMs),
      joined(cause && say(CAUSE_TEXTS[cause]), mark.note),
    ]
  },
})

/**
 * The word for each kind of health entry, shown in the column that says what it was.
 */
const HEALTH_KINDS = { temp: 'csv.tempKind', med: 'csv.medKind', symptom: 'csv.symptomKind' } as const

const health = ({ say, when, whenHead }: Tools, { lang }: Reader): Columns<HealthEntry> => ({
  head: [
    ...whenHead,
    say('csv.what'),
    `${say('health.temp')}, ${say('unit.c')}`,
    say('csv.measuredAt'),
    say('health.med'),
    say('health.doseAria'),
    say('health.symptom'),
    say('fld.note'),
  ],
  row(entry) {
    // One table holds temperatures, medicines and symptoms, so a row fills only the columns that
    // its fields have values for. The temperature is kept in tenths, 375 for 37.5, and its heading
    // names the same unit whatever units the reader has chosen.
    const { kind, tempTenths } = entry
    const place = TEMPERATURE_PLACES.find((one) => one === entry.place)
    return [
      ...when(entry.at),
      kind && say(HEALTH_KINDS[kind]),
      typeof tempTenths === 'number' ? made(temperatureText(tempTenths, lang)) : null,
      place && say(`place.${place}`),
      entry.medName,
      entry.doseText,
      symptomLabel(lang, entry),
      joined(spitUpLabel(lang, entry), entry.note),
    ]
  },
})

const solids = ({ say, when }: Tools): Columns<Solid> => ({
  head: [
    say('csv.firstTime'),
    say('csv.time'),
    say('csv.food'),
    say('csv.reaction'),
    say('solids.whatHappened'),
    say('fld.note'),
  ],
  // A food known from earlier has no exact time: the words take the date cell and null the time
  // cell, which keeps the columns in line. If both a reaction and an all-clear are stored, the
  // reaction is shown.
  row: ({ at, earlier, food, reactionAt, okAt, reactionText, note }) => [
    ...(earlier ? [say('solids.earlier'), null] : when(at)),
    food,
    (reactionAt && say('csv.was')) || (okAt && say('solids.noReaction')),
    reactionText,
    note,
  ],
})

function portions(
  { say, when, whenHead, num }: Tools,
  { units }: Reader,
  rows: readonly Portion[],
): Columns<Portion> {
  const unit = smallWeightUnit(units)
  // Worked out from all portions at once, because a dish is found through the meal that its
  // portions share.
  const dishes = mealDishNames(rows)
  // Water is asked for first and is shown in millilitres. Then grams count if they are stored,
  // even as zero, and only without them the spoons, which are kept in halves: 3 stands for one and
  // a half.
  const amountOf = (portion: Portion) => {
    const { grams, halfSpoons, spoon } = portion
    if (isWater(portion)) return `${portionGrams(portion)} ${say('unit.ml')}`
    if (typeof grams === 'number') return say('por.nG', { n: grams })
    return say(spoon === 'tbsp' ? 'por.nTbsp' : 'por.nTsp', { n: halfSpoonText(halfSpoons ?? 0) })
  }
  return {
    head: [
      ...whenHead,
      say('csv.food'),
      say('csv.portion'),
      say('por.approx', { v: say(unit.unit ?? 'unit.g') }),
      say('fld.note'),
      say('csv.dish'),
    ],
    // The approximate weight stays empty for water, whose amount already stands in the cell before
    // it.
    row: (portion) => [
      ...when(portion.at),
      portion.food,
      amountOf(portion),
      isWater(portion) ? null : num(portionGrams(portion), unit),
      portion.note,
      dishes.get(portion.mealId ?? ''),
    ],
  }
}

const vaccinations = ({ say }: Tools): Columns<Vaccination> => ({
  head: [
    say('csv.date'),
    say('csv.vaccine'),
    say('csv.byPlan'),
    say('csv.series'),
    say('csv.reaction'),
    say('fld.note'),
  ],
  // The date goes in as it is stored, without the reader's zone. A vaccination counts as planned
  // when it has a planKey.
  row: ({ at, name, planKey, series, reaction, note }) => [
    at,
    name,
    say(planKey ? 'csv.yes' : 'csv.offPlan'),
    series,
    reaction,
    note,
  ],
})

/**
 * By key, for both the name and the usual months of a skill.
 */
const skills = new Map(MILESTONE_SKILLS.map((skill) => [skill.key, skill]))

/** What the child has learned, in words. */
export function skillName(lang: string, { skill, name }: Pick<Milestone, 'skill' | 'name'>): string {
  const known = skills.get(skill)
  // A known skill is named in the reader's language if the catalogue has its text. Otherwise the
  // name kept with the milestone is used, and the bare key as the last resort.
  return known && hasTextKey(known.name) ? diaryText(lang, known.name) : (name ?? skill)
}

const milestones = ({ say }: Tools, { lang }: Reader): Columns<Milestone> => ({
  head: [say('csv.date'), say('csv.skill'), say('csv.usuallyMonths'), say('fld.note')],
  // An undated milestone says so in the date cell. A skill that isn't in the table leaves the
  // usual months empty.
  row: (learned) => [
    learned.undated ? say('dev.undated') : learned.date,
    skillName(lang, learned),
    skills.get(learned.skill)?.months,
    learned.note,
  ],
})

/** Where the rows of a table come from, oldest first. */
export type Source = {
  reader: Reader
  /**
   * The field is named for sleeps only, which are placed by their startedAt.
   */
  rows: <K extends Kind>(kind: K, field?: string) => Promise<RowOf<K>[]>
  milestones: () => Promise<Milestone[]>
}

function table<Row>(
  columns: (tools: Tools, reader: Reader, rows: readonly Row[]) => Columns<Row>,
  reader: Reader,
  rows: readonly Row[],
): Cell[][] {
  // The rows are handed over as a whole too, since sleeps and portions must look at all of them
  // before they can fill one row.
  const { head, row } = columns(toolsFor(reader), reader, rows)
  // The heading comes first, so a table without records is still one line long. map() also passes
  // the index, which the sleeps need for rows without an id.
  return [head, ...rows.map(row)]
}

/**
 * One entry for each table that can be asked for. Each gives the finished cells, heading included,
 * ready for csvDocument.
 */
export const CSV_KINDS = {
  feedings: async ({ reader, rows }: Source) => table(feedings, reader, await rows('feedings')),
  sleeps: async ({ reader, rows }: Source) => table(sleeps, reader, await rows('sleeps', 'startedAt')),
  diapers: async ({ reader, rows }: Source) => table(diapers, reader, await rows('diapers')),
  weights: async ({ reader, rows }: Source) => table(weights, reader, await rows('weights')),
  pumpings: async ({ reader, rows }: Source) => table(pumpings, reader, await rows('pumpings')),
  marks: async ({ reader, rows }: Source) => table(marks, reader, await rows('marks')),
  health: async ({ reader, rows }: Source) => table(health, reader, await rows('health')),
  solids: async ({ reader, rows }: Source) => table(solids, reader, await rows('solids')),
  portions: async ({ reader, rows }: Source) => table(portions, reader, await rows('portions')),
  vaccinations: async ({ reader, rows }: Source) => table(vaccinations, reader, await rows('vaccinations')),
  // Milestones have their own loader because they are not read as rows of a single kind.
  milestones: async (source: Source) => table(milestones, source.reader, await source.milestones()),
}
