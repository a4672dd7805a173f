import { useLayoutEffect, useRef } from 'preact/hooks'
import { dirOf } from '../../../../../shared/i18n/languages'
import { clamp } from '../../../../core/platform/numbers'
import { useStore } from '../../../../core/platform/store'
import { translate } from '../../../../core/text/catalogue'
import styles from './Caption.module.css'
import type { Flow } from './flow'
import type { PlayProps } from './PlayView'

/** The line that was said last, word by word with the voice; touched, it is said again. */
export function Caption({ flow, play }: { flow: Flow; play: PlayProps }) {
  const { s, playing, line, part } = play
  const { said } = useStore(flow.state)
  const text = said === undefined ? '' : (s.segments[said]?.text ?? '')
  const words = text.split(' ')
  const spoken = playing && line === said ? clamp(Math.floor(part * words.length), 0, words.length - 1) : -1

  const box = useRef<HTMLButtonElement>(null)
  const word = useRef<HTMLElement>(null)
  // A long text moves along under the voice.
  useLayoutEffect(() => {
    if (!box.current || !word.current) return
    const { offsetTop, offsetHeight } = word.current
    box.current.scrollTop = offsetTop + offsetHeight / 2 - box.current.clientHeight / 2
  }, [spoken])

  if (!text) return <span />
  return (
    <button
      ref={box}
      type="button"
      class={styles.caption}
      lang={s.lang}
      dir={dirOf(s.lang)}
      aria-label={translate('st.play.again')}
      onClick={flow.repeat}
    >
      {words.map((one, index) => (
        // The words of a line keep their places.
        <span key={`${said} ${index}`}>
          {index > 0 && ' '}
          {index === spoken ? <b ref={word}>{one}</b> : one}
        </span>
      ))}
    </button>
  )
}
