/** Children's medicines and the care that a diary records beside them. A record points here by an entry's key. */

import { BRAND_FORMS, type DosageForm, MED_BRANDS } from './medicineBrands'

/**
 * 'misc' has two uses: a few ingredients are filed there on purpose, and brands of unknown
 * ingredient end up there.
 */
type MedicineKind =
  | 'colic'
  | 'vitamin'
  | 'probiotic'
  | 'fever'
  | 'nose'
  | 'allergy'
  | 'constipation'
  | 'diarrhea'
  | 'skin'
  | 'gums'
  | 'antiviral'
  | 'antibiotic'
  | 'breath'
  | 'cough'
  | 'misc'

export type MedEntry = {
  /**
   * Must be unique across ingredients, brands and procedures together, because all of them share
   * one lookup.
   */
  key: string
  /** The active ingredient, or the procedure; missing for a brand whose ingredient nobody has told us. */
  inn?: string
  /**
   * Also the first half of the text key: ibuprofen and its brands are all named by
   * 'med.ibuprofen', the aspirator by 'proc.aspirator'.
   */
  group: 'med' | 'proc'
  cat: MedicineKind | 'proc'
  /**
   * Null means that neither the brand nor its ingredient tells the forms. An empty list is
   * something else: a procedure that has no form, such as the aspirator.
   */
  forms: readonly DosageForm[] | null
  /** Other words to find it by. */
  alias?: readonly string[]
  /** Where it is offered; everywhere when missing. */
  countries?: readonly string[]
  /** A brand's name by market. */
  brandBy?: Readonly<Record<string, string>>
}

export const EAST_MARKETS = ['ru', 'by', 'kz', 'kg', 'uz', 'am', 'az', 'ge', 'md']
/**
 * A copy with one more market, so the shorter list stays as it is. Interferon and levocarnitine
 * use the shorter one.
 */
export const EAST_MARKETS_UA = [...EAST_MARKETS, 'ua']

/**
 * The key serves as the ingredient's name as well, so an ingredient and its brands lead to the
 * same text.
 */
function ingredient(
  key: string,
  cat: MedicineKind,
  forms: DosageForm[],
  alias: string[],
  countries?: string[],
): MedEntry {
  // An empty list of countries is truthy and therefore kept: 'gripe-water' gets `countries: []`,
  // which is not the same as having none, since a missing list stands for everywhere.
  return { key, inn: key, group: 'med', cat, forms, alias, ...(countries && { countries }) }
}

/**
 * The keys are what BRANDS_OF refers to. Renaming one here alone would cut its brands off from
 * their kind and from the forms they borrow.
 */
export const MED_INGREDIENTS: readonly MedEntry[] = [
  ingredient('simethicone', 'colic', ['drops', 'syrup'], ['simethicone', 'симетикон']),
  ingredient(
    'vitamin-d',
    'vitamin',
    ['drops', 'tab', 'syrup'],
    [
      'vitamin d',
      'cholecalciferol',
      'colecalciferol',
      'колекальциферол',
      'д3',
      'd3',
      'витамин д',
      'витамин d',
      'вит д',
      'vitamine d',
      'd vitamine',
      'witamina d',
      'wit d',
      'დ ვიტამინი',
    ],
  ),
  ingredient(
    'probiotic',
    'probiotic',
    ['drops', 'powder', 'syrup'],
    ['probiotic', 'reuteri', 'лактобактерии', 'бифидобактерии'],
  ),
  ingredient(
    'paracetamol',
    'fever',
    ['syrup', 'supp', 'drops', 'powder'],
    ['paracetamol', 'acetaminophen', 'ацетаминофен'],
  ),
  ingredient('ibuprofen', 'fever', ['syrup', 'supp', 'drops'], ['ibuprofen']),
  ingredient('lactase', 'colic', ['drops', 'powder'], ['lactase']),
  ingredient('fennel', 'colic', ['powder', 'drops', 'syrup'], ['fennel']),
  ingredient('gripe-water', 'colic', ['syrup'], ['gripe water', 'укропная водичка', 'dill'], []),
  ingredient(
    'saline-nasal',
    'nose',
    ['noseDrops', 'noseSpray', 'eyeDrops'],
    ['saline', 'физраствор', 'морская вода'],
  ),
  ingredient(
    'oxymetazoline',
    'nose',
    ['noseDrops', 'noseSpray'],
    ['oxymetazoline'],
    [...EAST_MARKETS_UA, 'pl'],
  ),
  ingredient('xylometazoline', 'nose', ['noseDrops', 'noseSpray'], ['xylometazoline'], []),
  ingredient('phenylephrine-dimetindene', 'nose', ['noseDrops'], ['phenylephrine', 'dimetindene'], []),
  ingredient(
    'dimetindene',
    'allergy',
    ['drops', 'cream'],
    ['dimetindene'],
    [...EAST_MARKETS_UA, 'pl', 'cz', 'sk', 'hu', 'de', 'at', 'ch'],
  ),
  ingredient('cetirizine', 'allergy', ['drops', 'syrup', 'powder'], ['cetirizine']),
  ingredient('desloratadine', 'allergy', ['syrup'], ['desloratadine'], []),
  ingredient('chlorphenamine', 'allergy', ['syrup'], ['chlorphenamine', 'chlorpheniramine'], []),
  ingredient('lactulose', 'constipation', ['syrup'], ['lactulose']),
  ingredient('macrogol', 'constipation', ['powder'], ['macrogol', 'polyethylene glycol', 'peg'], []),
  ingredient('glycerol', 'constipation', ['supp', 'enema'], ['glycerin', 'glycerol', 'глицериновые свечи']),
  ingredient(
    'sodium-citrate',
    'constipation',
    ['enema'],
    ['microenema', 'микроклизма'],
    [...EAST_MARKETS_UA, 'pl'],
  ),
  ingredient('ors', 'diarrhea', ['powder', 'syrup'], ['ors', 'oral rehydration', 'регидратация']),
  ingredient(
    'diosmectite',
    'diarrhea',
    ['powder', 'syrup'],
    ['diosmectite', 'smectite'],
    [...EAST_MARKETS_UA, 'pl', 'cz', 'sk', 'hu', 'ro', 'bg', 'fr'],
  ),
  ingredient('racecadotril', 'diarrhea', ['powder'], ['racecadotril'], []),
  ingredient('silicon-dioxide', 'diarrhea', ['powder'], ['silicon dioxide'], EAST_MARKETS_UA),
  ingredient('polymethylsiloxane', 'diarrhea', ['syrup'], ['polymethylsiloxane'], EAST_MARKETS_UA),
  ingredient('nifuroxazide', 'diarrhea', ['syrup'], ['nifuroxazide'], EAST_MARKETS_UA),
  ingredient('dexpanthenol', 'skin', ['cream'], ['dexpanthenol', 'panthenol', 'пантенол']),
  ingredient('zinc-oxide', 'skin', ['cream'], ['zinc oxide', 'цинковая мазь', 'цинковая паста']),
  ingredient(
    'lidocaine-gel',
    'gums',
    ['cream'],
    ['lidocaine', 'teething gel', 'гель для десен'],
    EAST_MARKETS_UA,
  ),
  ingredient('interferon-alfa', 'antiviral', ['supp', 'cream', 'noseDrops'], ['interferon'], EAST_MARKETS),
  ingredient('amoxicillin', 'antibiotic', ['syrup', 'tab', 'powder'], ['amoxicillin', 'amoxil']),
  ingredient(
    'amoxicillin-clavulanate',
    'antibiotic',
    ['syrup', 'tab', 'powder'],
    ['amoxicillin clavulanate', 'co-amoxiclav'],
  ),
  ingredient('azithromycin', 'antibiotic', ['syrup', 'powder'], ['azithromycin']),
  ingredient('cefixime', 'antibiotic', ['syrup'], ['cefixime'], [...EAST_MARKETS_UA, 'pl', 'in']),
  ingredient(
    'phenoxymethylpenicillin',
    'antibiotic',
    ['syrup'],
    ['penicillin v', 'phenoxymethylpenicillin'],
    [],
  ),
  ingredient('budesonide', 'breath', ['inhal'], ['budesonide']),
  ingredient('beclometasone', 'breath', ['inhal'], ['beclometasone', 'beclomethasone'], []),
  ingredient('salbutamol', 'breath', ['inhal', 'syrup'], ['salbutamol', 'albuterol']),
  ingredient(
    'ipratropium-fenoterol',
    'breath',
    ['inhal'],
    ['ipratropium', 'fenoterol'],
    [...EAST_MARKETS_UA, 'pl'],
  ),
  ingredient(
    'ambroxol',
    'cough',
    ['syrup', 'inhal', 'drops', 'supp', 'powder'],
    ['ambroxol'],
    [...EAST_MARKETS_UA, 'pl', 'de', 'cz', 'sk', 'hu', 'ro', 'bg'],
  ),
  ingredient('carbocisteine', 'cough', ['syrup', 'powder'], ['carbocisteine', 'carbocysteine'], []),
  ingredient('iron', 'vitamin', ['drops', 'syrup'], ['iron', 'ferrum']),
  ingredient('ursodeoxycholic', 'misc', ['syrup'], ['ursodeoxycholic acid'], EAST_MARKETS_UA),
  ingredient('levocarnitine', 'misc', ['drops', 'syrup'], ['levocarnitine'], EAST_MARKETS),
  ingredient('glycine', 'misc', ['tab'], ['glycine'], EAST_MARKETS_UA),
]

/**
 * Forms are optional: 'gas-tube' is given none and gets an empty list, not null.
 */
const procedure = (key: string, ...forms: DosageForm[]): MedEntry => ({
  key,
  inn: key,
  group: 'proc',
  cat: 'proc',
  forms,
})

export const CARE_PROCEDURES: readonly MedEntry[] = [
  procedure('inhalation', 'inhal'),
  procedure('nasal-rinse', 'noseDrops', 'noseSpray'),
  procedure('aspirator'),
  procedure('eye-drops', 'eyeDrops'),
  procedure('ear-drops', 'earDrops'),
  procedure('umbilical-care', 'cream'),
  procedure('gas-tube'),
]

/**
 * Has to be filled before the brands below are built, as they read it while the module loads.
 */
const ingredients = new Map(MED_INGREDIENTS.map((entry) => [entry.key, entry]))

/**
 * `inn` is taken out and put back only when it is set, so a brand without one lacks the property.
 * The key, names and aliases pass through unchanged. The ingredient's `countries` are not handed
 * on, so a brand's entry has no such list.
 */
const brands = MED_BRANDS.map(({ inn, ...brand }): MedEntry => {
  const known = ingredients.get(inn ?? '')
  // The brand's own forms win: 'flemoxin-solutab' is only 'tab', though amoxicillin also comes as
  // syrup and powder. 'clenil' has no row of its own and takes 'inhal' from beclometasone.
  const forms = BRAND_FORMS.get(brand.key) ?? known?.forms ?? null
  // The kind comes from the ingredient alone: 'clenil' is filed under 'breath', while 'apiretal',
  // with no ingredient, is filed under 'misc'.
  return { ...brand, ...(inn && { inn }), group: 'med', cat: known?.cat ?? 'misc', forms }
})

/** Each ingredient stands before its brands: who looks for a name takes the first entry that has it. */
export const MED_CATALOGUE: readonly MedEntry[] = [...MED_INGREDIENTS, ...brands, ...CARE_PROCEDURES]

/**
 * When a key occurs twice the later entry wins, the opposite of a search by name, which takes the
 * first. A brand spelled like an ingredient's key would hide that ingredient here.
 */
const entries = new Map(MED_CATALOGUE.map((entry) => [entry.key, entry]))

/**
 * Takes values of any type, so unchecked data can be passed in; whatever isn't a string is refused
 * before the lookup.
 */
export const isMedKey = (key: unknown): key is string => typeof key === 'string' && entries.has(key)

/**
 * A record without a key needs no check beforehand: null and undefined give undefined, as an
 * unknown key does.
 */
export const findMedEntry = (key: string | null | undefined) => entries.get(key ?? '')

/** The text that names an entry: a brand is called by its ingredient. Without one its record has its own name. */
export const medTextKey = ({ group, inn }: MedEntry) => inn && `${group}.${inn}`
