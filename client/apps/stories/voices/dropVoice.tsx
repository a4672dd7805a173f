import { useState } from 'preact/hooks'
import type { CastMember } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { useNestedBack } from '../../../kit/back'
import { DeleteAsk } from '../../../kit/DeleteAsk'
import { storyErrorText } from '../content/errorText'
import { deleteVoiceSample } from '../content/voiceSamples'
import { forgetTake } from './unsent'

/** Deletes a recorded voice, once the parent has said so twice. It is gone when the service has said it is. */
export function useVoiceDrop(hero: CastMember, onChanged: () => void) {
  const [isAsking, setAsking] = useState(false)
  const [isBusy, setBusy] = useState(false)
  const [error, setError] = useState('')
  const keep = useNestedBack(isAsking, () => setAsking(false))

  async function drop() {
    keep()
    setBusy(true)
    setError('')
    try {
      await deleteVoiceSample(hero.id)
      // One that still waits would bring it back.
      await forgetTake(hero.id)
      onChanged()
    } catch (failure) {
      setError(storyErrorText(failure))
    }
    setBusy(false)
  }

  return {
    isBusy,
    error,
    ask: () => setAsking(true),
    question: isAsking && (
      <DeleteAsk
        title={translate('st.card.dropVoice')}
        what={translate('st.card.dropVoiceText')}
        onKeep={keep}
        onDelete={drop}
      />
    ),
  }
}
