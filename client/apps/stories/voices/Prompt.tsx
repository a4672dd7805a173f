import { useEffect, useMemo, useRef } from 'preact/hooks'
import { currentLang, translate } from '../../../core/text/catalogue'
import { lettersOf } from './letters'
import styles from './Recorder.module.css'

/** The passage to be read. What should have been said by now is in ink, so that nobody hurries. */
export function Prompt({ text, said }: { text: string; said: number }) {
  const letters = useMemo(() => lettersOf(text, currentLang), [text])
  const end = letters.slice(0, Math.round(letters.length * said)).join('').length
  const isReading = end > 0 && end < text.length
  const word = isReading ? startOfWord(text, end) : end
  const place = useRef<HTMLElement>(null)
  const card = useRef<HTMLDivElement>(null)

  useEffect(() => {
    if (card.current && place.current && isReading) keepInView(card.current, place.current)
  }, [word])

  return (
    <div class={styles.prompt}>
      <small>{translate('st.rec.lead')}</small>
      <div
        ref={card}
        class={styles.text}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys go through the passage
        tabIndex={0}
      >
        <span class={styles.said}>{text.slice(0, word)}</span>
        <span ref={place} class={styles.saying}>
          {text.slice(word, end)}
        </span>
        {text.slice(end)}
      </div>
    </div>
  )
}

const HAS_NO_SPACES = /[\p{Script=Thai}\p{Script=Han}\p{Script=Hiragana}]/u

/** Where the word begins of which the letter before `end` is a part. */
function startOfWord(text: string, end: number): number {
  if (HAS_NO_SPACES.test(text) && typeof Intl.Segmenter === 'function') {
    const words = new Intl.Segmenter(currentLang, { granularity: 'word' }).segment(text)
    return words.containing(end - 1)?.index ?? end
  }
  return text.slice(0, end).search(/\S*$/)
}

/** Follows the voice down, and leaves a reader alone who looks ahead. */
function keepInView(card: HTMLElement, place: HTMLElement) {
  const below = place.getBoundingClientRect().bottom - card.getBoundingClientRect().top
  const middle = card.clientHeight / 2
  if (below > middle) card.scrollBy({ top: below - middle, behavior: 'smooth' })
}
