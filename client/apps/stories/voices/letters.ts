/** A text in what people take for letters: in many scripts one of them is several characters. */
export function lettersOf(text: string, language: string): string[] {
  if (typeof Intl.Segmenter !== 'function') return [...text]
  return Array.from(new Intl.Segmenter(language).segment(text), ({ segment }) => segment)
}
