import { translate } from '../../../../core/text/catalogue'
import controls from '../../../../kit/controls.module.css'
import { StarIcon } from '../../../../kit/moreIcons'

type RateCardProps = {
  /** The form for a review in the store that the app came from. */
  link: string
  onFollow: () => void
}

export const RateCard = ({ link, onFollow }: RateCardProps) => (
  <a class={controls.chip} href={link} target="_blank" rel="noreferrer" onClick={onFollow}>
    <StarIcon />
    {translate('set.rate')}
  </a>
)
