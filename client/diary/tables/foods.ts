/**
 * The foods that the diary knows: under each group its foods, each with the pages that tell about it, `@` and
 * the regions where families know it (all, when there are none), and `*` for an entry looked over again
 * since. `!` marks what often causes allergies.
 */
const FOODS = `
veg
  zucchini nhsFood nhsFirst
  broccoli nhsFirst nhsVitamins
  cauliflower nhsFirst
  pumpkin nhsRecipes who
  carrot cdcChoking nhsVitamins
  potato aapSolids nhsFood
  sweet-potato nhsFirst nhsVitamins
  cucumber nhsPrep cdcChoking
  tomato nhsPrep nhsVitamins
  spinach nhsFirst cdcIron
  pea aapSolids
  green-bean nhsRecipes
  onion nhsRecipes
  cabbage nhsFirst who @cis @weu @eas
  beet aapSolids @cis @weu
  parsnip nhsFirst @weu
  leek nhsRecipes @weu
  cassava nhsFirst @afr @lam
  plantain nhsRecipes @afr @lam
  bell-pepper nhsFirst nhsVitamins *
  garlic nhsRecipes nhsAvoid *
  celery cdcChoking nhsRecipes @cis @weu *
  parsley nhsRecipes nhsAvoid @cis @weu *
  dill nhsRecipes nhsAvoid @cis *
  bok-choy nhsFirst cdcIron @eas @sea *
fruit
  apple cdcChoking cdcAvoid
  pear nhsFirst nhsFood
  banana aapSolids nhsRecipes
  peach nhsFirst cdcChoking
  apricot nhsPrep who
  plum nhsPrep
  prune nhsPrep aapConstipation
  avocado nhsFirst who
  mango nhsFood nhsVitamins
  blueberry nhsPrep cdcIron
  raspberry nhsPrep cdcIron
  strawberry nhsPrep nhsVitamins
  cherry nhsPrep cdcChoking
  grape nhsPrep cdcChoking
  watermelon nhsPrep cdcChoking
  melon nhsPrep cdcChoking
  kiwi nhsFood nhsVitamins
  orange nhsVitamins cdcAvoid
  currant nhsPrep cdcChoking @cis @weu
  cranberry cdcChoking cdcAvoid @cis @nam
  persimmon nhsFood @cis @eas @mena
  date nhsPrep cdcChoking @mena
  fig nhsFood nhsPrep @mena @weu
  pomegranate nhsPrep @mena @cis @sas
  papaya nhsFood cdcIron @sas @sea @lam @afr
  coconut cdcChoking who @sas @sea @lam
  guava nhsFood who @lam @sas @sea
  passionfruit nhsPrep who @oce @lam @afr
  mandarin nhsVitamins cdcChoking *
  pineapple nhsVitamins cdcChoking *
  nectarine nhsPrep nhsFirst @cis @weu @mena @nam @oce *
  blackberry nhsPrep cdcChoking @cis @weu @nam @oce *
  dried-apricot nhsPrep cdcChoking nhsFood @cis @mena *
  raisins nhsPrep cdcChoking nhsFood @cis @mena @sas *
grain
  rice cdcIntro aapArsenic
  oat cdcIntro aapArsenic
  buckwheat cdcChoking cdcIntro
  corn cdcChoking nhsAvoid
  millet nhsFood cdcIntro
  barley cdcChoking nhsAllergy
  pasta aapSolids nhsFood
  bread nhsPrep cdcChoking
  semolina nhsFood nhsAllergy @cis
  rye-bread nhsPrep cdcChoking nhsAllergy @cis @weu
  multigrain nhsFood nhsAllergy @cis *
  quinoa nhsFood cdcIntro @cis @weu @nam @lam @oce *
  couscous nhsFood nhsAllergy @cis @weu @mena *
  bulgur nhsFood nhsAllergy @cis @mena *
protein
  turkey nhsPrep cdcIron
  chicken aapSolids nhsPrep
  beef cdcChoking espghan
  veal nhsPrep cdcIron @cis @weu *
  pork nhsPrep nhsAvoid @cis @weu @eas @sea @lam @nam @oce *
  rabbit nhsPrep nhsFood @cis @weu
  lamb nhsPrep cdcIron
  liver nhsAvoid espghan
  lentil nhsPrep cdcIron
  chickpea nhsPrep cdcChoking
  white-bean cdcChoking cdcIron
  black-bean cdcChoking cdcIron @lam
  tofu nhsPrep cdcIron @eas @sea
dairy
  cottage-cheese nhsFoodsAvoid cdcAvoid
  yogurt nhsFood cdcAvoid
  kefir nhsFood cdcAvoid @cis
  sour-cream nhsFood cdcAvoid @cis *
  cheese nhsPrep nhsAvoid nhsFoodsAvoid
  butter nhsFood espghan
  ghee espghan @sas
other
  vegetable-oil espghan
  seaweed nhsAvoid @eas
  olive nhsPrep nhsAvoid @weu @mena
protein!
  egg-yolk nhsFoodsAvoid who nhsAllergy
  egg nhsFoodsAvoid who nhsAllergy
dairy!
  cow-milk nhsAvoid aapAllergens nhsAllergy
grain!
  wheat nhsFood aapSolids nhsAllergy
protein!
  fish-white nhsFoodsAvoid aapFish nhsAllergy
  fish-red nhsPrep aapFish nhsAllergy
  shrimp nhsAvoid aapFish nhsAllergy
  peanut nhsFoodsAvoid aapAllergens cdcChoking
  nuts nhsAvoid cdcChoking who
  soy nhsAvoid espghan nhsAllergy
other!
  sesame nhsAllergy cdcChoking
`

/**
 * The order decides nothing when the table is read: a heading is matched by its beginning, and
 * none of these names begins another. A new heading in the table needs its name here, or its foods
 * are filed under 'other'.
 */
export const FOOD_CATEGORIES = ['veg', 'fruit', 'grain', 'protein', 'dairy', 'other'] as const
/**
 * In the table each of these is written with `@` before it. A region used there but missing here
 * is dropped from the food, and a food left with no known region counts as known everywhere.
 */
export const FOOD_REGIONS = ['cis', 'weu', 'mena', 'sas', 'eas', 'sea', 'lam', 'nam', 'afr', 'oce'] as const
/** Pages of public health bodies. */
export const FOOD_SOURCE_KEYS = [
  'nhsFood',
  'nhsFirst',
  'nhsVitamins',
  'nhsRecipes',
  'nhsPrep',
  'nhsAvoid',
  'nhsAllergy',
  'nhsFoodsAvoid',
  'cdcChoking',
  'cdcIron',
  'cdcAvoid',
  'cdcIntro',
  'aapSolids',
  'aapConstipation',
  'aapArsenic',
  'aapAllergens',
  'aapFish',
  'who',
  'espghan',
] as const
/**
 * One date for all entries marked `*`. Changing it moves the date of each of them, not just of
 * those added last.
 */
export const FOODS_CHECKED_ON = '2026-11-16'

export type FoodCategory = (typeof FOOD_CATEGORIES)[number]
export type FoodRegion = (typeof FOOD_REGIONS)[number]
export type FoodSource = (typeof FOOD_SOURCE_KEYS)[number]

/**
 * One line of the table after parsing; its group's heading adds the category and the allergen
 * mark.
 */
export type SolidFood = {
  key: string
  /**
   * The heading without its `!`, so foods under 'protein' and 'protein!' share the category
   * 'protein' and differ only in `allergen`.
   */
  category: FoodCategory
  src: FoodSource[]
  /** Absent where families know it everywhere. */
  regions?: FoodRegion[]
  /**
   * Set for a whole group by its heading, not by a food's own line. It is either true or absent,
   * never false.
   */
  allergen?: true
  /**
   * Present only for entries with `*`, and then equal to FOODS_CHECKED_ON.
   */
  checked?: string
}

/** Vegetables, fruit, grains, proteins, dairy and the rest, and then the common allergens. */
export const SOLID_FOODS: readonly SolidFood[] = FOODS.trim()
  .split(/\n(?! )/)
  .flatMap((group) => {
    // The split above breaks only at a line break that no space follows, so indented foods stay
    // with their heading. A food written without its indent would become a heading and lose its
    // marks.
    const [head = '', ...lines] = group.split('\n')
    const category = FOOD_CATEGORIES.find((name) => head.startsWith(name)) ?? 'other'
    return lines.map((line): SolidFood => {
      // Marks may come in any order. A doubled space yields an empty mark, which matches nothing
      // below and disappears.
      const [key = '', ...marks] = line.trim().split(' ')
      const regions = marks.flatMap((mark) => FOOD_REGIONS.find((region) => mark === `@${region}`) ?? [])
      // Spreading false adds nothing, so an optional property that doesn't apply is left out
      // altogether instead of being set to undefined or false.
      return {
        key,
        category,
        src: marks.flatMap((mark) => FOOD_SOURCE_KEYS.find((source) => source === mark) ?? []),
        ...(regions.length > 0 && { regions }),
        ...(head.endsWith('!') && { allergen: true }),
        ...(marks.includes('*') && { checked: FOODS_CHECKED_ON }),
      }
    })
  })

/**
 * Typed as a set of plain strings, so that a key of unknown origin can be tested without a cast.
 */
export const FOOD_KEYS: ReadonlySet<string> = new Set(SOLID_FOODS.map(({ key }) => key))
