/**
 * Holds what the check of the translations goes by, as plain data. A pattern that matches is a
 * fault, and its reason is what the failing test prints. The patterns carry no `g` flag, since
 * `test` would then remember its place from one text to the next. Rules and stops are found by
 * language code, exceptions by language, a space and the key; an exception frees its text from all
 * the rules and from the quoting of labels, not from having to exist. A language without an entry
 * in `STOPS` ends with "."; an empty entry means that no stop is asked for.
 */
type Rule = readonly [pattern: RegExp, reason: string]

/** What no text of a language may contain: marks and letters of its neighbours, mostly. */
export const FORBIDDEN: Readonly<Record<string, readonly Rule[]>> = {
  ru: [
    [/[“”„"]/u, 'only « »'],
    [/\u00a0/u, 'no no-break space'],
  ],
  en: [[/["„«»]/u, 'only “ ”']],
  'zh-Hans': [
    [/["„«»]/u, 'only “ ”'],
    [/[０-９]/u, 'half-width digits'],
    [/[?!;]/u, 'full-width marks'],
    [/[們這說請錄書頁網視頻設備郵號開關時間閱讀過進動還沒讓給對會無]/u, 'Traditional characters'],
  ],
  'zh-Hant': [
    [/[“”„"«»]/u, 'only 「 」'],
    [/[０-９]/u, 'half-width digits'],
    [/[?!;]/u, 'full-width marks'],
    [/[们这说请录书页网视频设备邮号开关时间阅读过进动还没让给对会无]/u, 'Simplified characters'],
  ],
  es: [
    [/[“”"]/u, 'only « »'],
    [/^[^¿]*\?/u, '? without ¿'],
    [/^[^¡]*!/u, '! without ¡'],
    [/\u00a0/u, 'no no-break space'],
  ],
  ar: [
    [/[“”„"]/u, 'only « »'],
    [/[,;?]/u, 'Arabic punctuation ، ؛ ؟'],
    [/[٠-٩]/u, 'Latin digits'],
    [/→/u, 'arrow points left'],
    [/[\u200e\u200f\u2066-\u2069]/u, 'no direction marks'],
  ],
  hi: [
    [/[०-९]/u, 'Latin digits'],
    [/["'„]/u, 'no straight quotes'],
    [/\u00a0/u, 'no no-break space'],
  ],
  pt: [
    [/„/u, 'no low quotes'],
    [/’/u, 'no typographic apostrophe'],
  ],
  fr: [
    [/[“”"]/u, 'only « »'],
    [/«\S|\S»/u, 'space inside the guillemets'],
    [/[^\s\u00a0\u202f][?;]/u, 'space before ? and ;'],
    [/\w'\w/u, 'typographic apostrophe'],
  ],
  de: [
    [/"/u, 'no straight double quotes'],
    [/!$/u, 'no exclamation mark at the end'],
  ],
  ja: [
    [/[“”„"«»]/u, 'only 「 」'],
    [/[?!()]/u, 'full-width ？！（）'],
    [/[０-９Ａ-Ｚａ-ｚ]/u, 'half-width digits and letters'],
    [/\u3000/u, 'no full-width space'],
    [/ヶ月|カ月|ケ月/u, 'か月'],
  ],
  ko: [
    [/["']/u, 'no straight quotes'],
    [/\u00a0/u, 'no no-break space'],
  ],
  id: [
    [/[„"]/u, 'only “ ”'],
    [/!/u, 'no exclamation mark'],
    [/\u00a0/u, 'no no-break space'],
  ],
  ms: [
    [/[„"]/u, 'only “ ”'],
    [/['’!]/u, 'no apostrophe, no exclamation mark'],
    [/\u00a0/u, 'no no-break space'],
  ],
  vi: [
    [/„/u, 'no low quotes'],
    [/['’]/u, 'no apostrophe'],
  ],
  th: [
    [/[๐-๙]/u, 'Latin digits'],
    [/\u200b/u, 'no zero-width space'],
    [/(ครับ|ค่ะ|คะ|นะ|จ้ะ)(\s|$)/u, 'no final particles'],
    [/[„"]/u, 'quotes are “ ”'],
  ],
  tr: [
    [/["„]/u, 'only “ ”'],
    [/'/u, 'typographic apostrophe'],
    [/!/u, 'no exclamation mark'],
    [/\}['’][a-zçğıöşü]/u, 'no suffix on a placeholder'],
  ],
  it: [
    [/[“”"]/u, 'only « »'],
    [/\bE['’] /u, 'È'],
  ],
  pl: [
    [/["“«»]/u, 'only „ ”'],
    [/’/u, 'no typographic apostrophe'],
  ],
  uk: [
    [/[ыэёъЫЭЁЪ]/u, 'Russian letters'],
    [/[“”„"]/u, 'only « »'],
  ],
  nl: [
    [/["«»„]/u, 'quotes are ‘ ’'],
    [/'/u, 'typographic apostrophe'],
    [/!/u, 'no exclamation mark'],
  ],
  ro: [
    [/[şţŞŢ]/u, 'comma-below letters ș ț'],
    [/["“]/u, 'quotes are „ ”'],
    [/['’]/u, 'no apostrophe'],
  ],
  hu: [
    [/["“«»]/u, 'only „ ”'],
    [/['’!]/u, 'no apostrophe, no exclamation mark'],
  ],
  cs: [
    [/["”«»]/u, 'only „ “'],
    [/['’]/u, 'no apostrophe'],
    [/ – /u, 'en dash only in ranges'],
  ],
  sv: [
    [/["“„«»]/u, 'only ” ”'],
    [/['’]/u, 'no apostrophe'],
  ],
  uz: [
    [/[oOgG]['’‘`]/u, 'oʻ, gʻ need U+02BB'],
    [/'/u, 'no keyboard apostrophe'],
  ],
  el: [
    [/[“”„"]/u, 'only « »'],
    [/\?/u, 'the Greek question mark is ;'],
    [/\u037e/u, 'the question mark is the plain semicolon'],
    [/\u00a0/u, 'no no-break space'],
  ],
  kk: [
    [/[“”„"’]/u, 'only « », no apostrophe'],
    [/\u00a0/u, 'no no-break space'],
    [/[ёщъЁЩЪ]/u, 'hardly ever Kazakh: leftover Russian?'],
  ],
  he: [
    [/[“”„]/u, 'quotes are ״ ״ or « »'],
    [/→/u, 'arrow points left'],
  ],
  bg: [
    [/[ыэёЫЭЁ]/u, 'Russian letters'],
    [/[”"]/u, 'quotes are „ “'],
    [/['’]/u, 'no apostrophe'],
  ],
  hr: [
    [/["«»]/u, 'only „ ”'],
    [/['’]/u, 'no apostrophe'],
  ],
  da: [
    [/"/u, 'no straight quotes'],
    [/!$/u, 'no exclamation mark at the end'],
    [/^[^»]*«/u, 'guillemets point inwards: »…«'],
  ],
  fi: [
    [/["“„«»]/u, 'only ” ”'],
    [/!$/u, 'no exclamation mark'],
  ],
  no: [
    [/[“”„"]/u, 'only « »'],
    [/['’]/u, 'no apostrophe'],
  ],
}

/** What no text of any language may contain. */
export const FORBIDDEN_ANYWHERE: readonly Rule[] = [
  [/\.\.\./, 'three dots are one sign: …'],
  [/—/, 'no em dash'],
  [/ {2}/, 'two spaces'],
  [/\d-\d/, 'a range has a longer dash: –'],
  [/\p{Emoji_Presentation}/u, 'no emoji'],
]

/** They break a rule of their language for a reason. */
export const EXCEPTIONS: Readonly<Record<string, string>> = {
  'ar ai.skill.logSub': 'times in Arabic digits',
  'es dad.nudge.nb1': 'two sentences',
  'fr gallery.about.day': 'a straight apostrophe',
  'he rename.was': 'straight quotes',
  'hi data.hookAbout2': 'follows a link without a space',
  'kk ill.conjunctivitis': 'Kazakh spells it so',
  'hr st.book.slowSwitched': 'the quoted label has an ending',
  'hr st.share.queuePos': 'an ordinal has a full stop',
  'th alice.guide.openSkill': 'said to a speaker that knows English',
  'uz alice.guide.tryNow': 'said to a speaker that knows Russian',
  'uz st.auto.hint': 'a whole sentence',
}

/** Each of these texts quotes the label of a button or setting. */
export const QUOTED_LABELS = {
  'st.auto.hint': 'st.more.limit',
  'st.auto.kid': 'st.book.kid',
  'st.book.slowSwitched': 'st.book.how',
  'st.order.ownVoiceHint': 'st.tab.world',
} as const

/** How a sentence ends, where it isn't with a full stop. */
export const STOPS: Readonly<Partial<Record<string, string>>> = {
  'zh-Hans': '。',
  'zh-Hant': '。',
  ja: '。',
  hi: '।',
  th: '',
}
