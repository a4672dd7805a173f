/*
 * Measures interface texts on a canvas, in the real fonts, and fails when one is wider than its
 * room. Each row of the table joins a width and a font with the keys shown there, so a key may
 * stand in several rows. For each row the font is loaded first, then the texts of every language
 * file are measured with it. Labels too wide are gathered and compared with an empty list at the
 * end, so one run names them all.
 */
import { expect, test } from 'vitest'
import './fonts.css'

/** Labels that stand in one line, and the room they have on a phone of 320 px. Of the others the longest word must fit. */
const PLACES: readonly [room: number, font: string, keys: string, hasOneLine?: boolean][] = [
  [115, '600 10px "Nunito Variable"', 'st.compose.hero'],
  [58, '600 9px "Nunito Variable"', 'st.order.addShort st.order.fromTale st.order.styleNew st.role.dad'],
  [67, '700 10px "Nunito Variable"', 'st.about.own st.about.theme st.about.worry'],
  [104, '700 12px "Alegreya Variable"', 'st.browse.themes st.browse.worries', true],
  [124, '700 12px "Alegreya Variable"', 'st.compose', true],
  [152, '700 13px "Nunito Variable"', 'snd.own.again st.card.fromPhoto st.card.redraw', true],
  [178, '700 13px "Nunito Variable"', 'st.about.theme st.search.hero', true],
  [69, '700 13px "Nunito Variable"', 'set.themeAuto set.themeDark set.themeLight'],
  [67, '700 15px "Nunito Variable"', 'date.d'],
  [121, '700 17px "Alegreya Variable"', 'st.role.dad'],
  [68, '700 9px "Nunito Variable"', 'st.topic.magic'],
  [72, '700 9px "Nunito Variable"', 'st.topic.adventure'],
  [
    74,
    '700 9px "Nunito Variable"',
    'st.case.anger st.case.away st.case.bedtime st.case.dark st.case.doctor st.case.fail st.case.friend st.case.honesty st.case.kindergarten st.case.manners st.case.moving st.case.patience st.case.share st.case.sibling st.case.sorry st.case.storm st.case.tidy st.case.wash st.topic.animals st.topic.dino st.topic.jobs st.topic.nature st.topic.princess st.topic.science st.topic.sport st.topic.wheels st.topic.world',
  ],
  [
    71,
    '800 11px "Nunito Variable"',
    'sat.stories st.tab.color st.tab.library st.tab.stories st.tab.toys st.tab.world',
    true,
  ],
  [
    103,
    '800 11px "Nunito Variable"',
    'st.order.addShort st.order.styleNew st.order.styleSeason st.realm.fresh',
  ],
  [178, '800 13px "Nunito Variable"', 'st.about.worry', true],
  [91, '800 13px "Nunito Variable"', 'st.rate.1 st.rate.2 st.rate.3'],
  [69, '800 15px "Nunito Variable"', 'date.m'],
  [90, '800 15px "Nunito Variable"', 'st.world.addHero'],
  [117, '800 15px "Nunito Variable"', 'st.color.levelBig st.color.levelLittle'],
  [186, '800 17px "Nunito Variable"', 'st.play.start', true],
  [75, '800 9px "Nunito Variable"', 'st.topic.funny st.topic.space'],
]

type Texts = Readonly<Record<string, string>>
/**
 * Loaded eagerly, so this is a plain map from a file's path to its texts; the second pattern keeps
 * test files out.
 */
const files = import.meta.glob<Texts>(['../../../../i18n/*.ts', '!**/*.test.ts'], {
  import: 'default',
  eager: true,
})
/** The app's fonts have no other letters: the phone's own step in, which differ. */
const SCRIPTS = /^[\p{Script=Latin}\p{Script=Cyrillic}\p{Script=Common}\p{Script=Inherited}]*$/u

test('every label fits on the smallest phone, in every language', async () => {
  const pen = document.createElement('canvas').getContext('2d')
  if (!pen) throw new Error('No canvas')
  const tooWide: string[] = []
  for (const [room, font, keys, hasOneLine] of PLACES) {
    // A canvas doesn't wait for fonts: without this it would measure a substitute. The sample
    // letters matter, since only the faces that cover them are loaded, here for Latin and
    // Cyrillic.
    await Promise.all(['AÄğ', 'Жї'].map((letters) => document.fonts.load(font, letters)))
    pen.font = font
    for (const [path, texts] of Object.entries(files)) {
      for (const key of keys.split(' ')) {
        // A key that a language lacks becomes an empty label of width 0 and is not reported.
        const label = texts[key] ?? ''
        if (!SCRIPTS.test(label)) continue
        // A label that may wrap is cut at spaces, hyphens and soft hyphens, and its widest part
        // counts: "one two-three" is measured as "one", "two" and "three".
        const widest = Math.max(
          ...(hasOneLine ? [label] : label.split(/[\s\u00ad-]/)).map((part) => pen.measureText(part).width),
        )
        // The exact width is compared, and rounded up only for the message: 74.2 in a room of 74
        // is reported as 75, while exactly 74 fits.
        if (widest > room)
          tooWide.push(`${/[\w-]+(?=\.ts)/.exec(path)} ${key}: ${Math.ceil(widest)} of ${room} px: ${label}`)
      }
    }
  }
  expect(tooWide).toEqual([])
})
