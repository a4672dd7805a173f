import { useEffect, useRef } from 'preact/hooks'
import { classes } from './classes'
import controls from './controls.module.css'
import styles from './Failure.module.css'

/** Why something didn't work. In a footer it stands above the buttons; elsewhere it is brought into view. */
export function Failure({ text }: { text: string }) {
  const place = useSeen<HTMLParagraphElement>(text)
  return text ? (
    <p ref={place} class={classes(controls.note, controls.error, styles.failure)} role="alert">
      {text}
    </p>
  ) : null
}

/** What a press has led to is seen, wherever on the page it stands. */
export function useSeen<Place extends HTMLElement>(outcome: unknown) {
  const place = useRef<Place>(null)
  useEffect(() => place.current?.scrollIntoView({ block: 'nearest' }), [outcome])
  return place
}
