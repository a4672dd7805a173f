import styles from './Facts.module.css'

const BETWEEN = ' · '

/** Short facts in a line. Each one stays whole, and where the line breaks there is no dot. */
export const Facts = ({ text }: { text: string }) => (
  <small class={styles.facts}>
    <span>
      {text.split(BETWEEN).map((fact, index) => (
        <span key={fact}>
          {index > 0 && <i>{BETWEEN}</i>}
          {fact}
        </span>
      ))}
    </span>
  </small>
)
