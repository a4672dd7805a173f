/** The vaccination calendars: which dose a country plans at which age. They are guidance; the doctor decides. */

import { VACCINATION_REPORTS } from './vaccinationReports'

type AgeUnit = 'birth' | 'first24' | 'day' | 'week' | 'month' | 'year'

/** An age as a parent reads it; the last number ends a window. */
export type ShotAge = [unit: AgeUnit, from: number, until?: number]

export type ScheduleShot = {
  /** Names the dose in a child's records, so it never changes. */
  key: string
  months: number
  age: ShotAge
  /** The family of the vaccine: what it protects against. */
  fam: string
  /** Given to children at special risk only. */
  risk?: true
}

export type VaccinationSchedule = {
  /** The country. */
  code: string
  source: {
    title: 'vac.sourceWho' | 'vac.sourceRu'
    vars?: { year: string }
    url: string
    /** The day on which the doses were last compared with the source. */
    checked: string
  }
  shots: ScheduleShot[]
}

type ReportedDose = [fam: string, months: number, age: ShotAge]

export const SCHEDULE_CHECKED = '2026-08-04'

const REPORT =
  'https://immunizationdata.who.int/global/wiise-detail-page/vaccination-schedule-for-country_name?ISO_3_CODE='

/** The calendar that a country reported; its doses are numbered by family in the order in which they stand. */
export function buildWhoSchedule(
  code: string,
  iso3: string,
  year: string,
  doses: ReportedDose[],
  checked = SCHEDULE_CHECKED,
): VaccinationSchedule {
  const counts = new Map<string, number>()
  const shots = doses.map(([fam, months, age]): ScheduleShot => {
    const count = (counts.get(fam) ?? 0) + 1
    counts.set(fam, count)
    return { key: `${fam}-${count}`, months, age, fam }
  })
  return { code, source: { title: 'vac.sourceWho', vars: { year }, url: REPORT + iso3, checked }, shots }
}

/** The Russian calendar tells its keys, which older records hold: `r` is a booster. */
const RU_SHOTS: ScheduleShot[] = [
  { key: 'hepb-1', months: 0, age: ['first24', 0], fam: 'hepb' },
  { key: 'bcg', months: 0, age: ['day', 3, 7], fam: 'bcg' },
  { key: 'hepb-2', months: 1, age: ['month', 1], fam: 'hepb' },
  { key: 'pneumo-1', months: 2, age: ['month', 2], fam: 'pneumo' },
  { key: 'hepb-3r', months: 2, age: ['month', 2], fam: 'hepb', risk: true },
  { key: 'dtp-1', months: 3, age: ['month', 3], fam: 'dtp' },
  { key: 'polio-1', months: 3, age: ['month', 3], fam: 'polio' },
  { key: 'hib-1', months: 3, age: ['month', 3], fam: 'hib' },
  { key: 'dtp-2', months: 4.5, age: ['month', 4.5], fam: 'dtp' },
  { key: 'polio-2', months: 4.5, age: ['month', 4.5], fam: 'polio' },
  { key: 'hib-2', months: 4.5, age: ['month', 4.5], fam: 'hib' },
  { key: 'pneumo-2', months: 4.5, age: ['month', 4.5], fam: 'pneumo' },
  { key: 'dtp-3', months: 6, age: ['month', 6], fam: 'dtp' },
  { key: 'polio-3', months: 6, age: ['month', 6], fam: 'polio' },
  { key: 'hib-3', months: 6, age: ['month', 6], fam: 'hib' },
  { key: 'hepb-3', months: 6, age: ['month', 6], fam: 'hepb' },
  { key: 'mmr-1', months: 12, age: ['month', 12], fam: 'mmr' },
  { key: 'pneumo-r', months: 15, age: ['month', 15], fam: 'pneumo' },
  { key: 'dtp-r1', months: 18, age: ['month', 18], fam: 'dtp' },
  { key: 'polio-r1', months: 18, age: ['month', 18], fam: 'polio' },
  { key: 'hib-r', months: 18, age: ['month', 18], fam: 'hib' },
  { key: 'polio-r2', months: 20, age: ['month', 20], fam: 'polio' },
  { key: 'mmr-r', months: 72, age: ['year', 6], fam: 'mmr' },
  // At 6 years since this order; older calendars have it at 14.
  { key: 'polio-r3', months: 72, age: ['year', 6], fam: 'polio' },
  { key: 'dt-r2', months: 78, age: ['year', 6, 7], fam: 'dt' },
  { key: 'bcg-r', months: 78, age: ['year', 6, 7], fam: 'bcg' },
  { key: 'dt-r3', months: 168, age: ['year', 14], fam: 'dt' },
]

export const RU_SCHEDULE: VaccinationSchedule = {
  code: 'ru',
  source: {
    title: 'vac.sourceRu',
    url: 'https://publication.pravo.gov.ru/Document/View/0001202112200070',
    checked: SCHEDULE_CHECKED,
  },
  shots: RU_SHOTS,
}

const UNITS = new Map<string, { unit: AgeUnit; months: number }>([
  ['d', { unit: 'day', months: 1 / 30.4 }],
  ['w', { unit: 'week', months: 7 / 30.4 }],
  ['m', { unit: 'month', months: 1 }],
  ['y', { unit: 'year', months: 12 }],
])

/** Reads `birth`, `6w` or `12-13y`. */
function readAge(text: string): { months: number; age: ShotAge } {
  const { unit, months } = UNITS.get(text.slice(-1)) ?? { unit: 'birth', months: 0 }
  if (unit === 'birth') return { months: 0, age: ['birth', 0] }
  const [from = 0, until] = text.slice(0, -1).split('-').map(Number)
  return {
    months: Math.round(from * months * 100) / 100,
    age: until === undefined ? [unit, from] : [unit, from, until],
  }
}

/** The doses of `dtp 2m, 4m; hepb birth`, the earliest first, those of one age by the vaccine's name. */
function readDoses(text: string): ReportedDose[] {
  const doses = text.split(';').flatMap((vaccine) => {
    const [fam = '', ...ages] = vaccine.trim().split(/,?\s+/)
    return ages.map((written): ReportedDose => {
      const { months, age } = readAge(written)
      return [fam, months, age]
    })
  })
  return doses.sort(([famA, a], [famB, b]) => a - b || (famA < famB ? -1 : Number(famA > famB)))
}

function readReports(text: string): VaccinationSchedule[] {
  let checked = SCHEDULE_CHECKED
  return text
    .trim()
    .split(/\n(?! )/)
    .flatMap((line) => {
      const [, code, iso3, year, doses] = /^(\w{2}) (\w{3}) (\d{4}): (.*)$/s.exec(line) ?? []
      if (code && iso3 && year && doses) return buildWhoSchedule(code, iso3, year, readDoses(doses), checked)
      checked = line
      return []
    })
}

export const VACCINE_SCHEDULES: readonly VaccinationSchedule[] = [
  RU_SCHEDULE,
  ...readReports(VACCINATION_REPORTS),
]
