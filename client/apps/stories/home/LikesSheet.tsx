/*
 * Lets a family pick topics for one kid and saves them. The choice starts from the kid's present
 * topics, lives in local state while TopicGrid changes it, and reaches the cast member only
 * through `save`; closing the sheet without that drops it.
 */
import { useState } from 'preact/hooks'
import type { CastMember } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'
import { Failure } from '../../../kit/Failure'
import { Sheet } from '../../../kit/Sheet'
import { TopicGrid } from '../browse/topics'
import { updateCastMember } from '../content/cast'
import { storyErrorText } from '../content/errorText'
import { likedTopics } from '../content/kids'
import styles from './LikesSheet.module.css'

type LikesSheetProps = {
  kid: CastMember
  onClose: () => void
  /** Loads the family again; nobody waits for that. */
  onSaved: () => void
}

/** What one kid likes to hear about. */
export default function LikesSheet({ kid, onClose, onSaved }: LikesSheetProps) {
  // Read once, on mount: another `kid` given to the mounted sheet doesn't reset the choice.
  const [likes, setLikes] = useState(() => likedTopics(kid))
  const [isSaving, setSaving] = useState(false)
  const [error, setError] = useState('')

  async function save() {
    setError('')
    setSaving(true)
    try {
      await updateCastMember(kid.id, { likes })
      // Reached only after the update went through; when that fails, the sheet stays open with the
      // choice intact.
      onClose()
      onSaved()
    } catch (failure) {
      setError(storyErrorText(failure))
      // Only a failure frees the button again. After a success it stays disabled, so a second
      // press can't save twice while the sheet goes away.
      setSaving(false)
    }
  }

  return (
    <Sheet
      title={kid.name ? translate('st.wel.likes', { name: kid.name }) : translate('st.wel.likesKid')}
      onClose={onClose}
      wide
      footer={
        <>
          <Failure text={error} />
          <button
            type="button"
            class={controls.main}
            disabled={isSaving || likes.length === 0}
            onClick={save}
          >
            {translate('st.wel.pick')}
          </button>
        </>
      }
    >
      <p class={styles.text}>{translate('st.wel.likesText')}</p>
      <div class={styles.topics}>
        <TopicGrid value={likes} onChange={setLikes} />
      </div>
    </Sheet>
  )
}
