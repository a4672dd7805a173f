/*
 * Keeps the story languages on offer and the ones chosen among them. If the question may be asked,
 * an effect fetches the story counts, drops unknown languages and those without stories, and
 * stores the rest. The suggestions are worked out from these counts at each render, so they are
 * empty until an answer has come.
 */
import { useEffect, useState } from 'preact/hooks'
import { isLanguage, type Language } from '../../../../shared/i18n/languages'
import { deviceLangs } from '../../../core/platform/device'
import { currentLang } from '../../../core/text/catalogue'
import { toggled } from '../../../kit/toggled'
import { shouldOfferStoryLangs, suggestStoryLangs } from '../content/langSuggestions'
import { hasStoredStoryLangs, primaryStoryLang } from '../content/langs'
import { fetchStoryLangs } from '../content/reads'

type Counts = Partial<Record<Language, number>>

/** The languages to choose from on the first evening, the likeliest first, and those that are chosen. */
export function useLanguageChoice(isAsked: boolean) {
  // Decided once, at the first render, so that languages stored during the run do not change the
  // answer.
  const [mayAsk] = useState(() => isAsked && !hasStoredStoryLangs())
  const [counts, setCounts] = useState<Counts>({})
  const [chosen, setChosen] = useState<Language[]>(() => [primaryStoryLang()])

  useEffect(() => {
    if (!mayAsk) return
    void fetchStoryLangs().then((answer) => {
      const offered = answer.flatMap(({ lang, stories }): [Language, number][] =>
        isLanguage(lang) && stories > 0 ? [[lang, stories]] : [],
      )
      if (offered.length === 0) return
      const found = Object.fromEntries(offered)
      const suggested = suggestionsOf(found)
      const [first] = suggested
      setCounts(found)
      // A choice with at least one suggested language stays whole. Otherwise the likeliest
      // suggestion replaces it: ['de'] against the suggestions ['en', 'fr'] becomes ['en'].
      if (first) setChosen((langs) => (langs.some((lang) => suggested.includes(lang)) ? langs : [first]))
    })
  }, [mayAsk])

  return {
    counts,
    suggested: suggestionsOf(counts),
    chosen,
    isOffered: mayAsk && shouldOfferStoryLangs(deviceLangs(), codesOf(counts), currentLang),
    /** The last chosen language stays. */
    toggle(lang: Language) {
      const langs = toggled(chosen, lang)
      if (langs.length > 0) setChosen(langs)
    },
  }
}

/**
 * Object.keys gives plain strings, and the filter with isLanguage narrows them to Language again.
 */
const codesOf = (counts: Counts) => Object.keys(counts).filter(isLanguage)

function suggestionsOf(counts: Counts): Language[] {
  const codes = codesOf(counts)
  const known = Object.fromEntries(codes.map((code) => [code, counts[code] ?? 0]))
  return codes.length > 0 ? suggestStoryLangs(deviceLangs(), codes, currentLang, known) : []
}
