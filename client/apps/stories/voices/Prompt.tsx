import { useEffect, useMemo, useRef } from 'preact/hooks'
import { currentLang, translate } from '../../../core/text/catalogue'
import { lettersOf } from './letters'
import styles from './Recorder.module.css'

/** The passage to be read. What should have been said by now is in ink, so that nobody hurries. */
export function Prompt({ text, said }: { text: string; said: number }) {
  const letters = useMemo(() => lettersOf(text, currentLang), [text])
  const end = Math.round(letters.length * said)
  const isReading = end > 0 && end < letters.length
  const word = isReading ? startOfWord(letters, end) : end
  const place = useRef<HTMLElement>(null)
  const card = useRef<HTMLDivElement>(null)

  useEffect(() => {
    if (card.current && place.current && isReading) keepInView(card.current, place.current)
  }, [word])

  return (
    <div class={styles.prompt}>
      <small>{translate('st.rec.lead')}</small>
      <div ref={card} class={styles.text}>
        <span class={styles.said}>{letters.slice(0, word).join('')}</span>
        <span ref={place} class={styles.saying}>
          {letters.slice(word, end).join('')}
        </span>
        {letters.slice(end).join('')}
      </div>
    </div>
  )
}

function startOfWord(letters: string[], end: number): number {
  let start = end
  while (start > 0 && /\S/.test(letters[start - 1] ?? ' ')) start--
  return start
}

/** Follows the voice down, and leaves a reader alone who looks ahead. */
function keepInView(card: HTMLElement, place: HTMLElement) {
  const below = place.getBoundingClientRect().bottom - card.getBoundingClientRect().top
  const middle = card.clientHeight / 2
  if (below > middle) card.scrollBy({ top: below - middle, behavior: 'smooth' })
}
