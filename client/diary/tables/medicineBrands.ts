/** The brands under which children's medicines are sold. */

export type DosageForm =
  | 'drops'
  | 'syrup'
  | 'tab'
  | 'powder'
  | 'supp'
  | 'noseDrops'
  | 'noseSpray'
  | 'eyeDrops'
  | 'earDrops'
  | 'cream'
  | 'enema'
  | 'inhal'

/** By active ingredient. */
const BRANDS_OF = {
  ambroxol: `
    ambreks ambro ambrobene ambrovix ambroxol-md flavamed lazolvan mucera mucosolvan sekrazol`,
  amoxicillin: `
    amorion amoxicillin-ft amoxidal amoxil amoxsan clamoxyl flemoxin-solutab hikontsil imaxi largopen
    ospamox sinacilin widecillin zimox`,
  'amoxicillin-clavulanate': `
    amoksiklav amorion-comp augmeclav augmentin ciblor clavamox clavulin flemoclav-solutab hibiotic
    klamok klavocin medoclav megamox optamox panklav`,
  azithromycin: `
    astro azenil azitro-sandoz azitromax sumamed xithrone ziromin-reb zithromac zithromax zitmak`,
  beclometasone: `
    clenil`,
  budesonide: `
    budesonide-inteli budicort nebulomax pulmares pulmaxan pulmicort`,
  carbocisteine: `
    mucodyne mucopront rhinathiol solmux tiptipot-mucolit`,
  cefixime: `
    pancef supraks`,
  cetirizine: `
    allerkid alnok cabal cetirizin cetirizine-am cetolerge champ-allernon histaclear histazine ozen
    parlazin reactine rolinoz zirtec zodac zyrtec zyrtec-dry-syrup`,
  chlorphenamine: `
    allergex piriton-syrup`,
  desloratadine: `
    aerius edem erius`,
  dexpanthenol: `
    bepanthen bepanthenol bepanthol d-panthenol dexpanthenol-e panthenol panthenol-teva`,
  dimetindene: `
    edermik fenistil`,
  diosmectite: `
    diosmectal fotagel neosmectin smecta smectica-med`,
  fennel: `
    aqua-plus ardo kuk-lya-kuk nono-water plantex`,
  glycerol: `
    babylax cristal farmina glicerinske-svecke glicerolo-farma-trenta gliserin-kansuk
    glycerin-suppositories glycerol-suppositories-bp-for-infants glyss ichijiku kaisailu pedia-lax
    prolax supositorio-de-glicerina supozitoare-cu-glicerina-pentru-copii verolax`,
  'gripe-water': `
    bonababe dr-meyer-s woodward-s woodward-s-gripe-water`,
  ibuprofen: `
    algantil algifor algoflex algofren alivium antalfebal antalfen blokmax bofen brufen burana calprofen
    champ-ibufen dalsy dolan dolormin-fur-kinder dolven fenpaed ibalgin ibu-baby ibubel ibufen ibuflex
    ibugesic ibuklin-baby ibum ibumetin ibuphil ibupirac ibuprofen-d ibuprofen-normon ibuprom ibustar
    ibux infants-advil infants-motrin ipren ipson junifen med-profen megafen mig mig-for-children`,
  'zinc-oxide': `
    zinc-ointment zinc-olive zincofax`,
}

/** By the forms they come in; a brand that is missing here comes in the forms of its ingredient. */
const BRANDS_IN: readonly [DosageForm[], string][] = [
  [
    ['syrup'],
    `
    algantil algifor algoflex algofren alnok ambreks ambro ambrovix ambroxol-md amoksiklav amorion
    amorion-comp amoxicillin-ft amoxidal amoxil amoxsan antalfebal antalfen apiretal aqua-plus astro
    augmeclav augmentin azenil azitro-sandoz azitromax biogesic blokmax bofen brufen burana calpol
    calprofen cetirizin cetolerge champ champ-allernon champ-ibufen ciblor clamoxyl clavulin crocin
    daleron dalsy dentinox-simethicone devarol-s dolan dolex dolormin-fur-kinder dolven electrolit emzor
    enfamil-fer-in-sol enterogermina erceflora febricet fenpaed ferroland ferrum-lek ferrumkid ferumbo
    fervex-baby fervex-durere-si-febra-pentru-copii fevalgan flavamed fotagel galfer haemojet hibiotic
    hikontsil hipp-ors histaclear histazine ibalgin ibufen ibugesic ibuklin-baby ibumetin ibuphil
    ibuprofen-d ibuprofen-normon ibuprom ibustar ibux imaxi incremin infacol infants-advil
    infants-motrin ipson junifen klamok klavocin largopen med-profen medoclav megafen megamox mig
    mig-for-children mucera mucopront mylicon nono-water novimol nurofen-febbre-e-dolore optamox os-1
    ospamox ozen paduden painofen pamol panado panadol-baby panadol-baby-infant panadol-dla-dzieci
    panadol-pre-deti panklav paracetamol-ft paralen parol pedicetamol pedifen piretikol praxion profinal
    proris reactine rhinathiol sanmol sara sekrazol sinacilin solmux sumamed tempra tempra-fen
    tiptipot-mucolit tylenol-infant-drops tylol uphamol xithrone zimox ziromin-reb zithromax zitmak`,
  ],
  [
    ['drops'],
    `
    abidec addera adrigyl aero-om aero-red air-x aktiferrin alivium apovit aquadetrim babyd babyspasmyl
    biogaia biogaia-protectis-droppar-vitamin-d bivos bobotic brauer cabal cetirizine-am
    clinicians-vitamin-d-drops colicaid colidis colief collickid compliflora cuplaton d3-fix d3-vit
    deavit-neo deflat devikap devisol devit-3 dibase digesta disflatyl edermik enfamil-d-vi-sol
    espumisan-baby factor-ag ferriz ferro-sanol fersinol flapex flatulex fluor-vigantol fultium gefilus
    healthy-start-vitamins infacolic interlac iron-f jekovit juvit kabivit-d3 komfortik kuk-lya-kuk
    lefax liprolac little-remedies luftal metsil minifom minisun nateo-d nogel normobakt-baby nycoplus
    oilesen oleovit ostelin ostevit-d parlazin plivit-d3 restime reuterin reuterina rolinoz sab-simplex
    semper semper-d-vitamin sterogyl sunny-d telament termofren tiptipot-simicol tylenol-gotas vi-de-3
    vidrop vigantol vigantol-ol vitamina-d3-biofarm vitamina-d3-kern xingsha zirtec zodac zymad`,
  ],
  [
    ['powder'],
    `
    almora ardo babylyte bifidumbacterin biofermin bioflor colinfant dioralyte diosmectal electral
    emzolyte enhydrol enterol enterol-250 floratil galantase gem hapacol hidrali humana-elektrolyt
    hydrite hydrosafe infectodiarrstop kulisek lactazar mamiai mucodyne neosmectin normolyt normolytoral
    oralpadon oresol orosal ors-iii ors-sa orsa osmosal peditral pharolit plantex rehidrat rehsal
    rehydron rehysol-ic rotabiotik-bebi semper-vatskeersattning smecta smectica-med widecillin zithromac
    zyrtec-dry-syrup`,
  ],
  [
    ['noseDrops'],
    `
    babyaf bennetts-saline berko-fiz burunac calpol-saline iliadin iliadin-baby libenar nasivin-baby
    nasivin-kids nasivin-sensitive-pro-kojence nasivion natr-chlorid-nenatipat nazopass novorin
    nozacar-infant oksivin-df operil otri-baby otrivin oxymet quixx renassans rhinomer-baby rhinox
    rinazoline rino-baby rinoksil-bebi ruzana salinase salinose vibrocil-actilong`,
  ],
  [
    ['syrup', 'supp'],
    `
    abimol acamoli adol alvedon ben-u-ron cetal dafalgan depon fevadol ibubel ibum ipren lupocet mexalen
    nurofen nurofen-ibuprofen nurofen-junior nurofen-pre-deti panadol panodil paracet paralink paramol
    pinex`,
  ],
  [
    ['supp'],
    `
    anhiba babylax cefekon-d cristal empaped farmina glicerinske-svecke glicerolo-farma-trenta
    gliserin-kansuk glycerin-suppositories glycerol-suppositories-bp-for-infants glyss ibu-baby ibuflex
    paracetamol-125-mg-supozitoare paracetamol-sintofarm paracetamol-zetpil paralen-100 prolax
    ruferon-rn supositorio-de-glicerina supozitoare-cu-glicerina-pentru-copii verolax`,
  ],
  [
    ['noseSpray'],
    `
    afrisal aqua-maris-baby bixtonim cyclear frezyderm-nazal-cleaner-baby humer isomar marimer nasic
    nasivin-sensitive-pro-deti olynth orinox physiomer septanazal septimar-baby sterimar xilomare`,
  ],
  [
    ['noseDrops', 'noseSpray'],
    `
    alrin-baby aqua-maris aqualor-baby fess little-remedies-saline-nasal no-sol rinosoro`,
  ],
  [
    ['drops', 'syrup'],
    `
    allerkid ibupirac kitadol zyrtec`,
  ],
  [
    ['inhal'],
    `
    broncovaleas nebutamol salbutamol-sopharma spalmotil`,
  ],
  [
    ['syrup', 'powder'],
    `
    clavamox hydralyte pedialyte`,
  ],
  [
    ['tab'],
    `
    d-fluoretten flemoclav-solutab flemoxin-solutab`,
  ],
  [
    ['enema'],
    `
    ichijiku kaisailu pedia-lax`,
  ],
  [
    ['syrup', 'inhal'],
    `
    ambrobene lazolvan`,
  ],
  [
    ['drops', 'powder'],
    `
    culturelle linex`,
  ],
  [
    ['syrup', 'supp', 'powder'],
    `
    doliprane efferalgan`,
  ],
  [
    ['powder', 'drops'],
    `
    acipol`,
  ],
  [
    ['drops', 'syrup', 'supp'],
    `
    apotel`,
  ],
  [
    ['syrup', 'powder', 'supp'],
    `
    calonal`,
  ],
  [
    ['noseDrops', 'eyeDrops'],
    `
    efticol`,
  ],
  [
    ['supp', 'noseDrops'],
    `
    genferon-lait`,
  ],
  [
    ['syrup', 'drops'],
    `
    infants-tylenol`,
  ],
  [
    ['syrup', 'inhal', 'supp', 'powder'],
    `
    mucosolvan`,
  ],
  [
    ['supp', 'syrup'],
    `
    paracetamol-ratiopharm`,
  ],
  [
    ['noseSpray', 'noseDrops'],
    `
    sorine`,
  ],
  [
    ['drops', 'syrup', 'powder', 'supp'],
    `
    tachipirina`,
  ],
  [
    ['supp', 'cream'],
    `
    viferon`,
  ],
]

/**
 * `brandBy` goes from a two-letter market code to the name in that market's own script, and
 * needn't cover each market: 'clenil' has a name for 'it' alone. `alias` holds further spellings,
 * with no market attached. The keys of the table below must be spelled exactly as in BRANDS_OF,
 * hyphens included, because the two are joined by that key and a name under another spelling would
 * be passed over without an error.
 */
type BrandNames = { brandBy: Record<string, string>; alias?: string[] }

/** How a brand is called in each market, as far as it is known, and what else is written on its boxes. */
const BRAND_NAMES: Readonly<Record<string, BrandNames>> = {
  mucosolvan: {
    brandBy: {
      br: 'Mucosolvan Pediátrico',
      cz: 'Mucosolvan Junior',
      it: 'Mucosolvan',
      jp: '小児用ムコソルバンシロップ0.3%',
      ro: 'Mucosolvan Junior',
    },
    alias: ['Mucosolvan sciroppo', 'ムコソルバン', '小児用ムコソルバンDS1.5%', 'mukosoruban'],
  },
  'infants-motrin': {
    brandBy: { ca: "Infants' Motrin", us: "Infants' Motrin", cn: '美林' },
    alias: [
      "Motrin Infants' Concentrated Drops",
      'Motrin',
      'Motrin Infants',
      'meilin',
      '布洛芬混悬滴剂',
      '美林滴剂',
    ],
  },
  augmentin: {
    brandBy: {
      az: 'Аугментин',
      hu: 'Augmentin Duo',
      il: 'אוגמנטין ES',
      kr: '오구멘틴듀오시럽',
      kz: 'Аугментин',
      ru: 'Аугментин',
      tr: 'Augmentin-BID',
      ua: 'Аугментин',
    },
    alias: ['Аугментин (сусп. 156,25)', 'Auqmentin', 'co-amoxiclav', 'Augmentin FP 400 mg/57 mg/5 ml'],
  },
  amoxil: { brandBy: { br: 'Amoxil' } },
  clenil: { brandBy: { it: 'Clenil' } },
  'zinc-ointment': {
    brandBy: { by: 'Цинковая мазь', ua: 'Цинкова мазь', uz: 'Цинковая мазь Радикс' },
    alias: ['Zinc ointment', 'мазь цинковая', 'Tsinkovaya maz', 'Rux malhami', 'Radiks'],
  },
}

/**
 * Splits at any run of spaces and line breaks, so the lists above can be wrapped freely, but a
 * brand can't contain a space and is written with hyphens. The trim matters: each list begins with
 * a line break, and without trimming, '\n    clenil' would give an empty word before 'clenil',
 * which would then become a brand of its own. A list with nothing in it would still yield one
 * empty word, so a row needs at least one brand.
 */
const wordsOf = (text: string) => text.trim().split(/\s+/)

/**
 * Turns the rows around, from forms with their brands to a brand with its forms. A brand should
 * stand in one row only: the map keeps the last forms it is given and doesn't merge them, which is
 * why 'allerkid' has a row for drops and syrup together instead of a place in both single rows.
 * All brands of a row share the same array, so it must not be changed in place. The keys keep the
 * order of the rows, and MED_BRANDS relies on that for its tail.
 */
export const BRAND_FORMS: ReadonlyMap<string, readonly DosageForm[]> = new Map(
  BRANDS_IN.flatMap(([forms, brands]) => wordsOf(brands).map((brand) => [brand, forms] as const)),
)

/**
 * Only the key is certain. 'amoxil' has an ingredient and a name, { key: 'amoxil', inn:
 * 'amoxicillin', brandBy: { br: 'Amoxil' } }, while 'apiretal' is no more than { key: 'apiretal'
 * }. Forms aren't part of it: they stay in BRAND_FORMS, and whoever needs them looks them up there
 * by key, with the ingredient's forms to fall back on.
 */
type MedBrand = { key: string; inn?: string } & Partial<BrandNames>

/**
 * A map makes the missing case plain: most brands have no entry here, `get` then returns
 * undefined, and spreading undefined adds no properties. Names are joined only to brands listed
 * under an ingredient; the tail of MED_BRANDS is built from bare keys. A brand given a name above
 * therefore needs its place in BRANDS_OF too for the name to show up.
 */
const names = new Map(Object.entries(BRAND_NAMES))

/**
 * Goes through the ingredients in the order they are written and, within each, through its brands.
 * The ingredient must be spelled like the key of an entry in the medicine catalogue, since a
 * brand's kind and its fallback forms are found through it. 'augmentin' becomes an entry with inn
 * 'amoxicillin-clavulanate' and its names by market and aliases beside it. The spread can't
 * overwrite `key` or `inn`, because the names carry neither. A brand written under two ingredients
 * would come out twice, with the same key.
 */
const withIngredient = Object.entries(BRANDS_OF).flatMap(([inn, brands]) =>
  wordsOf(brands).map((key): MedBrand => ({ key, inn, ...names.get(key) })),
)
/**
 * Many brands stand in both tables, 'algantil' for one: under ibuprofen and in the row of syrups.
 * This set keeps such a brand from being added a second time without its ingredient. Neither table
 * covers the other: 'clenil' has an ingredient but no row of forms, and 'apiretal' has forms but
 * no ingredient. That is why the list below is put together from both, and why 'apiretal' is the
 * first brand of its tail.
 */
const told = new Set(withIngredient.map(({ key }) => key))

/** Brands by ingredient; those whose ingredient is not known to us stand at the end. */
export const MED_BRANDS: readonly MedBrand[] = [
  ...withIngredient,
  ...[...BRAND_FORMS.keys()].filter((key) => !told.has(key)).map((key) => ({ key })),
]
