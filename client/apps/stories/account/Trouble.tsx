/*
 * Shows why an account was neither opened nor left. A plain error is a line to read; losses become
 * a question, whose button calls `giveUp` and so repeats the same work with leave to discard. With
 * neither text nor losses, nothing is drawn.
 */
import { intlLocale, translate } from '../../../core/text/catalogue'
import { listJoin } from '../../../core/text/locale'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { useSeen } from '../../../kit/Failure'
import type { Trouble } from './attempts'
import { Question } from './Question'

/** Comes into view by itself: the button that was pressed may stand far from it. */
export function TroubleNote({ trouble, class: own }: { trouble?: Trouble; class?: string }) {
  const place = useSeen<HTMLDivElement>(trouble)
  if (!trouble?.losses) {
    return trouble?.text ? (
      <div ref={place} class={own}>
        <p class={classes(controls.note, controls.error)} role="alert">
          {trouble.text}
        </p>
      </div>
    ) : null
  }

  const { losses, giveUp } = trouble
  // Drawings can be both waiting and refused, which makes two losses of one kind; the sentence
  // names them once.
  const names = [...new Set(losses.map(({ what }) => translate(`st.lose.${what}`)))]
  return (
    <div ref={place} class={own}>
      <Question
        words={
          <div role="alert">
            {losses.some(({ isWaiting }) => isWaiting) && <p>{translate('set.logoutPending')}</p>}
            <p>{translate('st.lose.text', { what: listJoin(names, intlLocale) })}</p>
          </div>
        }
      >
        <button type="button" class={controls.danger} onClick={giveUp}>
          {translate('st.lose.go')}
        </button>
      </Question>
    </div>
  )
}
