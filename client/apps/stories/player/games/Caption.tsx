import type { RefObject } from 'preact'
import { useEffect, useId, useLayoutEffect, useRef, useState } from 'preact/hooks'
import { dirOf } from '../../../../../shared/i18n/languages'
import { clamp } from '../../../../core/platform/numbers'
import { useStore } from '../../../../core/platform/store'
import { translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import { addLetterLine } from '../../../../kit/letterLine'
import styles from './Caption.module.css'
import type { Flow } from './flow'
import type { PlayProps } from './props'

/** Without a voice somebody has to read the words out. */
const READING_MS = 8_000
/** The voice may go on with another line at once. */
const READ_OUT_MS = 400
/** So much of a thing may lie under the words. */
const SPARED_SHARE = 0.1

/** The line that was said last, word by word with the voice; touched, it is said again. */
export function Caption({ flow, play }: { flow: Flow; play: PlayProps }) {
  const { s, playing, line, part } = play
  const { said } = useStore(flow.state)
  const text = said === undefined ? '' : (s.segments[said]?.text ?? '')
  const words = text.split(' ')
  const isSaid = playing && line === said
  const spoken = isSaid ? clamp(Math.floor(part * words.length), 0, words.length - 1) : -1

  const box = useRef<HTMLButtonElement>(null)
  const word = useRef<HTMLElement>(null)
  const wordsId = useId()
  const [wishes, setWishes] = useState(0)
  const isFolded = useFolding(box, isSaid, `${said} ${wishes}`)
  useNarrowest(box, text, isFolded)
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
      class={classes(styles.caption, isFolded && styles.folded)}
      lang={s.lang}
      dir={dirOf(s.lang)}
      aria-label={translate('st.play.again')}
      // Braille has no voice.
      aria-describedby={wordsId}
      onClick={() => {
        setWishes(wishes + 1)
        flow.repeat()
      }}
    >
      <span id={wordsId}>
        {words.map((one, index) => (
          // The words of a line keep their places.
          <span key={`${said} ${index}`}>
            {index > 0 && ' '}
            {index === spoken ? <b ref={word}>{one}</b> : one}
          </span>
        ))}
      </span>
    </button>
  )
}

/** Once its words were read, a caption that lies on something to play with makes room, and keeps one line. */
function useFolding(box: RefObject<HTMLElement | null>, isSaid: boolean, wish: string): boolean {
  const [isFolded, setFolded] = useState(false)
  const heard = useRef('')
  useEffect(() => {
    setFolded(false)
    if (isSaid) {
      heard.current = wish
      return
    }
    const fold = () => setFolded(box.current !== null && coversProps(box.current))
    const timer = setTimeout(fold, heard.current === wish ? READ_OUT_MS : READING_MS)
    return () => clearTimeout(timer)
  }, [isSaid, wish])
  return isFolded
}

function coversProps(box: HTMLElement): boolean {
  const own = box.getBoundingClientRect()
  return [...(box.closest('main')?.querySelectorAll('[data-prop], [data-place]') ?? [])].some((prop) => {
    const { left, right, top, bottom, width, height } = prop.getBoundingClientRect()
    const across = Math.min(right, own.right) - Math.max(left, own.left)
    const down = Math.min(bottom, own.bottom) - Math.max(top, own.top)
    return across > 0 && down > 0 && across * down > width * height * SPARED_SHARE
  })
}

/** Balanced lines are shorter than their box, which then is no wider than the longest of them. */
function useNarrowest(box: RefObject<HTMLElement | null>, text: string, isFolded: boolean) {
  useLayoutEffect(() => {
    const caption = box.current
    const room = caption?.parentElement
    if (!caption || !room) return
    const narrow = () => {
      caption.style.width = ''
      const words = document.createRange()
      words.selectNodeContents(caption)
      const { paddingLeft, paddingRight } = getComputedStyle(caption)
      const padding = Number.parseFloat(paddingLeft) + Number.parseFloat(paddingRight)
      caption.style.width = `${Math.ceil(words.getBoundingClientRect().width + padding) + 1}px`
    }
    const sizes = new ResizeObserver(narrow)
    sizes.observe(room)
    const letters = addLetterLine(caption)
    sizes.observe(letters)
    narrow()
    return () => {
      sizes.disconnect()
      letters.remove()
    }
  }, [text, isFolded])
}
