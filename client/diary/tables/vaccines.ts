/** What public health says about each vaccine: where to read on, and who answers the common myths. */

/** A public information sheet about a vaccine. */
type InfoSheetRef = {
  /**
   * The page's name in the address that infoSheetUrl builds, without the extension: `hepatitis-b`
   * leads to the page `hepatitis-b.html`.
   */
  cdc: string
  /** Names its translations. */
  imz: string
  title: string
  /** The day of this edition. */
  date: string
}

type VaccineInfo = {
  /**
   * Empty for `bcg` and `mal`, and two sheets for `men` and `flu`, so a reader has to go through
   * the list and can't count on a first one.
   */
  vis: InfoSheetRef[]
  /** Names the disease among the topics of the WHO. */
  who: string
  /**
   * Present only where the Russian guideline applies to the entry. `bcg`, `dtp`, `polio` and `mmr`
   * all hold the same object, so a change to it shows in all four.
   */
  ru?: typeof RU_VACCINE_GUIDELINE
  /** Who answers the first, the second myth about it. */
  myths?: string[]
}

export const RU_VACCINE_GUIDELINE = { cite: 'МУ 3.3.1.1123-02' }

/**
 * None of these bases ends in a slash; the templates that use them put it in.
 */
const WHO = 'https://www.who.int'
const ACADEMIES = 'https://www.nationalacademies.org'
const SAFETY = 'https://www.cdc.gov/vaccine-safety/vaccines'
export const VACCINE_SAFETY_TOPICS = `${WHO}/groups/global-advisory-committee-on-vaccine-safety/topics`

/**
 * Has to stand above the map: the entries call it while the module loads, and a `const` can't be
 * used before its line has run.
 */
const sheet = (cdc: string, imz: string, title: string, date: string): InfoSheetRef => ({
  cdc,
  imz,
  title,
  date,
})

/**
 * A key is the part of a plan key before its first hyphen, so it can't contain a hyphen itself:
 * vaccineFamilyOf would never find it. The map is read-only for the type checker alone; at run
 * time it is an ordinary Map shared by all importers.
 */
export const VACCINE_INFO: ReadonlyMap<string, VaccineInfo> = new Map<string, VaccineInfo>([
  [
    'bcg',
    { vis: [], who: 'bcg', ru: RU_VACCINE_GUIDELINE, myths: [`${VACCINE_SAFETY_TOPICS}/bcg-vaccines`] },
  ],
  [
    'hepb',
    {
      vis: [sheet('hepatitis-b', 'hepatitis_b', 'Hepatitis B', '2025-01-31')],
      who: 'hepatitis-b',
      myths: [`${WHO}/news-room/fact-sheets/detail/hepatitis-b`],
    },
  ],
  ['hepa', { vis: [sheet('hepatitis-a', 'hepatitis_a', 'Hepatitis A', '2025-01-31')], who: 'hepatitis-a' }],
  [
    'dtp',
    {
      vis: [sheet('dtap', 'dtap', 'DTaP', '2021-08-06')],
      who: 'pertussis',
      ru: RU_VACCINE_GUIDELINE,
      myths: [
        `${ACADEMIES}/news/2003/03/sids-not-linked-to-number-and-variety-of-childhood-vaccines`,
        `${VACCINE_SAFETY_TOPICS}/thiomersal-and-vaccines/safety`,
      ],
    },
  ],
  ['dt', { vis: [sheet('td', 'td', 'Td', '2021-08-06')], who: 'diphtheria' }],
  ['hib', { vis: [sheet('hib', 'hib', 'Hib', '2021-08-06')], who: 'haemophilus-influenzae-type-b' }],
  [
    'polio',
    {
      vis: [sheet('polio', 'polio_ipv', 'Polio', '2025-01-31')],
      who: 'polio',
      ru: RU_VACCINE_GUIDELINE,
      myths: [`${WHO}/news-room/fact-sheets/detail/poliomyelitis`],
    },
  ],
  ['pneumo', { vis: [sheet('pneumococcal-conjugate', 'pcv', 'PCV', '2025-05-29')], who: 'pneumococcus' }],
  [
    'rota',
    {
      vis: [sheet('rotavirus', 'rotavirus', 'Rotavirus', '2021-10-15')],
      who: 'rotavirus',
      myths: [`${SAFETY}/rotavirus.html`],
    },
  ],
  [
    'mmr',
    {
      vis: [sheet('mmr', 'mmr', 'MMR', '2025-01-31')],
      who: 'measles',
      ru: RU_VACCINE_GUIDELINE,
      myths: [`${WHO}/news/item/11-12-2025-statement-gacvs-vaccines-autism`],
    },
  ],
  [
    'var',
    {
      vis: [sheet('varicella', 'varicella', 'Varicella', '2025-01-31')],
      who: 'varicella',
      myths: ['https://doi.org/10.1542/peds.2018-2917'],
    },
  ],
  [
    'men',
    {
      vis: [
        sheet('meningococcal-acwy', 'meningococcal', 'MenACWY', '2025-01-31'),
        sheet('meningococcal-b', 'meningococcal_b', 'MenB', '2025-01-31'),
      ],
      who: 'meningococcal-vaccines',
    },
  ],
  [
    'flu',
    {
      vis: [
        sheet('influenza-inactivated', 'flu_inactive', 'Influenza (inactivated)', '2025-01-31'),
        sheet('influenza-live-intranasal', 'flu_live', 'Influenza (live, intranasal)', '2025-01-31'),
      ],
      who: 'influenza',
      myths: [`${SAFETY}/flu.html`],
    },
  ],
  [
    'hpv',
    {
      vis: [sheet('hpv', 'hpv', 'HPV', '2021-08-06')],
      who: 'human-papillomavirus-(hpv)',
      myths: [`${VACCINE_SAFETY_TOPICS}/human-papillomavirus-vaccines/infertility`],
    },
  ],
  [
    'je',
    {
      vis: [sheet('japanese-encephalitis', 'je_ixiaro', 'Japanese Encephalitis', '2019-08-15')],
      who: 'japanese-encephalitis',
    },
  ],
  ['yf', { vis: [sheet('yellow-fever', 'yellow_fever', 'Yellow Fever', '2020-04-01')], who: 'yellow-fever' }],
  ['typh', { vis: [sheet('typhoid', 'typhoid', 'Typhoid', '2019-10-30')], who: 'typhoid' }],
  [
    'tbe',
    { vis: [sheet('tbe', 'tbe', 'Tick-borne Encephalitis', '2023-12-07')], who: 'tick-borne-encephalitis' },
  ],
  ['dengue', { vis: [sheet('dengue', 'dengue', 'Dengue', '2025-01-31')], who: 'dengue' }],
  ['mal', { vis: [], who: 'malaria' }],
])

/** The vaccine of a planned dose, `dtp-2` or `bcg`, when there is something to read about it. */
export function vaccineFamilyOf(planKey: string): string | undefined {
  // `dtp-2` splits into `dtp` and `2`, and `bcg`, which has no hyphen, stays whole. Splitting
  // gives at least one part even for an empty text, so the default is there for the type checker.
  const [family = ''] = planKey.split('-')
  // The match is exact, so `dt-1` finds `dt` and not `dtp`. A family without an entry gives
  // undefined, and so does an empty key.
  return VACCINE_INFO.has(family) ? family : undefined
}

/**
 * Only `cdc` goes into the address; the edition's date doesn't, so changing `date` leaves the link
 * as it was.
 */
export const infoSheetUrl = ({ cdc }: InfoSheetRef) =>
  `https://www.cdc.gov/vaccines/hcp/current-vis/${cdc}.html`

/**
 * `who` goes in unescaped, so an entry has to hold it just as the address needs it, like the
 * brackets in `human-papillomavirus-(hpv)`.
 */
export const topicUrl = ({ who }: VaccineInfo) =>
  `${WHO}/teams/immunization-vaccines-and-biologicals/policies/position-papers/${who}`
