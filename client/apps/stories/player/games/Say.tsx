/*
 * Lets a voice or a tap give the same single answer. While it is quiet and nothing has been said,
 * microphone levels go to a word detector, and a recognised word calls the same function as a
 * press on the hero or on the ear. The answer ends the listening and takes the ear away.
 */
import { useMemo, useRef, useState } from 'preact/hooks'
import { usePress } from '../../../../kit/press'
import { SkillIcon } from '../../../../kit/skillIcons'
import type { GameProps } from './game'
import { boxStyle, squareIn } from './geometry'
import { createWordEar } from './hearing'
import { useMicLevel } from './micLevel'
import styles from './Say.module.css'

/** The ear is biggest then. */
const LOUD_LEVEL = 0.1

/** The child says something to the hero; whoever isn't heard taps instead. */
export function Say({ call, prop, hero, hint, quiet, react, act }: GameProps) {
  const [isSaid, setSaid] = useState(false)
  const ear = useRef<HTMLButtonElement>(null)
  // A change of quiet makes a new detector, so each stretch of listening starts with its own.
  const isWord = useMemo(createWordEar, [quiet])

  const answer = () => {
    // Voice, hero and ear all lead here, and the scene must be answered once.
    if (isSaid) return
    setSaid(true)
    react({ mood: 'hop', mark: 'note', power: 1.3 })
    act(0)
  }
  const isListening = quiet && !isSaid
  const isHeard = useMicLevel(isListening, (level, seconds) => {
    // Half of LOUD_LEVEL gives 0.5, and anything louder stops at 1. The ear may not be drawn,
    // hence the optional call.
    ear.current?.style.setProperty('--voice', `${Math.min(1, level / LOUD_LEVEL)}`)
    if (isWord(level, seconds)) answer()
  })
  const pressHero = usePress(answer)
  const pressEar = usePress(answer)
  return (
    <>
      <button type="button" class={styles.hero} style={boxStyle(hero)} aria-label={call} {...pressHero} />
      {!isSaid && (hint || (isHeard && isListening)) && (
        <button
          ref={ear}
          type="button"
          class={styles.ear}
          style={boxStyle(squareIn(prop))}
          aria-label={call}
          data-prop
          {...pressEar}
        >
          <span>
            <SkillIcon skill="listen" lit />
          </span>
        </button>
      )}
    </>
  )
}
