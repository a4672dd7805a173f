import type { BookInputs } from './inputs'

/** A story as a paged book that keeps step with the voice. */
export function BookView({ s }: BookInputs) {
  return (
    <article lang={s.lang}>
      <h1>{s.title}</h1>
      {s.segments.map((segment, index) => (
        <p key={index}>{segment.text}</p>
      ))}
    </article>
  )
}

export default BookView
