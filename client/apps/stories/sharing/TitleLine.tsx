import type { Story } from '../../../../shared/stories/records'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { FitText } from '../../../kit/FitText'
import styles from './TitleLine.module.css'

const MIN_PX = 8

/** A story's title on one line, as small as it must be to stand there whole. */
export const TitleLine = ({ story }: { story: Story }) => (
  <h3 class={classes(controls.title, styles.title)} lang={story.lang} dir="auto">
    <FitText min={MIN_PX}>{story.title}</FitText>
  </h3>
)
