/*
 * Draws one member of a world's cast as a card that can be tapped. It keeps no state: the look
 * follows from the character handed in, and a tap goes to the owner, which decides what opens.
 * Heroes and places share the card and differ only in their styles.
 */
import type { StoryWorld } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { hideBrokenImage } from '../../../kit/Face'
import { CheckIcon } from '../../../kit/icons'
import lamplight from '../../../kit/lamplight.module.css'
import { PlusIcon } from '../../../kit/moreIcons'
import { artUrl } from '../media/addresses'
import styles from './Character.module.css'

/** A hero or a place of a story world. */
export type Character = StoryWorld['cast'][number]

export const WorldCharacterCard = ({ character, onTap }: { character: Character; onTap: () => void }) => {
  // A filled `mine` is the id of the family's own copy; here it only decides between the check
  // mark and the plus. Without a portrait the frame stays, empty. The image is keyed by its
  // portrait, so a new picture gets a fresh element instead of one that was hidden after a failed
  // load.
  const { kind, name, portrait, mine } = character
  return (
    <button type="button" class={classes(styles.card, styles[kind])} onClick={onTap}>
      <span class={styles.picture}>
        <span class={classes(controls.cut, styles.cut, kind !== 'place' && lamplight.face)}>
          {portrait && <img key={portrait} src={artUrl(portrait)} alt="" onError={hideBrokenImage} />}
        </span>
        {mine ? (
          <span
            class={classes(styles.mark, controls.mint, styles.mine)}
            role="img"
            aria-label={translate('st.realm.added')}
          >
            <CheckIcon />
          </span>
        ) : (
          <span class={styles.mark}>
            <PlusIcon />
          </span>
        )}
      </span>
      <span class={styles.name}>{name}</span>
    </button>
  )
}
