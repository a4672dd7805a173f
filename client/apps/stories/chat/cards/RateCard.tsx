import { translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import { StarIcon } from '../../../../kit/moreIcons'
import styles from './RateCard.module.css'

type RateCardProps = {
  /** The form for a review in the store that the app came from. */
  link: string
  onFollow: () => void
}

export const RateCard = ({ link, onFollow }: RateCardProps) => (
  <a
    class={classes(controls.chip, styles.link)}
    href={link}
    target="_blank"
    rel="noreferrer"
    onClick={onFollow}
  >
    <StarIcon />
    {translate('set.rate')}
  </a>
)
