/*
 * Asks before a story is deleted, then removes it from the service and from the saved copies. The
 * caller renders the question and offers ask; a tap on delete runs the removal and ends in either
 * onDeleted or onError. Going back while the question is open counts as keeping the story.
 */
import { useState } from 'preact/hooks'
import type { Story } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { useNestedBack } from '../../../kit/back'
import { DeleteAsk } from '../../../kit/DeleteAsk'
import { removeSaved } from '../content/offline'
import { deleteStory } from '../content/writes'

type Outcome = { onDeleted: () => unknown; onError: (error: unknown) => void }

/** Deletes a family's own story, once the parent has said so twice. */
export function useDeletion({ id, mine }: Story, { onDeleted, onError }: Outcome) {
  const [isAsking, setAsking] = useState(false)
  const keep = useNestedBack(isAsking, () => setAsking(false))
  async function remove() {
    setAsking(false)
    try {
      // The order matters: when the service refuses, the saved copy stays and onDeleted is not
      // called.
      await deleteStory(id)
      await removeSaved(id)
      // Awaited, so that a rejected promise from the caller also ends in onError.
      await onDeleted()
    } catch (error) {
      onError(error)
    }
  }
  return {
    ask: mine ? () => setAsking(true) : undefined,
    question: isAsking && (
      <DeleteAsk
        title={translate('st.player.deleteAsk')}
        what={translate('st.player.deleteText')}
        onKeep={keep}
        onDelete={remove}
      />
    ),
  }
}
