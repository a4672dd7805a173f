import { Drawing } from './Drawing'
import styles from './Spinner.module.css'

/** Something is on its way. */
export const Spinner = () => (
  <Drawing class={styles.spinner}>
    <path d="M12 3.6a8.4 8.4 0 1 1-8.4 8.4" />
  </Drawing>
)
