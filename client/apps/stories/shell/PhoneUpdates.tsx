import { useEffect, useState } from 'preact/hooks'
import { refusal } from '../../../core/session/refusal'
import { useAppLangSync } from '../settings/appLanguage'
import { scheduleReminder } from '../settings/reminder'
import { ForcedUpdateScreen, useForcedUpdate } from '../updates/ForcedUpdate'
import { isUpdateUnseen, markUpdateSeen, useUpdate } from '../updates/storeUpdate'
import { UpdateDialog } from '../updates/UpdateDialog'
import { UpdateOffer } from '../updates/UpdateOffer'

type PhoneUpdatesProps = {
  /** Something else is open, so that an offer waits. */
  isCovered: boolean
  userId?: string
  onOutdated: (isOutdated: boolean) => void
}

/** What the native app does beside the screens: newer builds, the evening reminder, the phone's language. */
export default function PhoneUpdates(props: PhoneUpdatesProps) {
  const { isCovered, userId, onOutdated } = props
  const isOutdated = useForcedUpdate()
  const update = useUpdate()
  const [isDismissed, setDismissed] = useState(false)
  useAppLangSync(userId !== undefined)

  useEffect(() => {
    void scheduleReminder()
    // Once a refused session is cleared away, the phone has forgotten all that it was to remind of; the bedtime is
    // still set here.
    return refusal.on(() => void (refusal.get() === 'none' && scheduleReminder()))
  }, [])
  useEffect(() => onOutdated(isOutdated), [isOutdated, onOutdated])

  if (isOutdated) return <ForcedUpdateScreen />
  const showsUpdate = update && !isCovered && !isDismissed && isUpdateUnseen(update)
  return (
    <>
      {showsUpdate && (
        <UpdateDialog
          u={update}
          onClose={() => {
            markUpdateSeen(update)
            setDismissed(true)
          }}
        />
      )}
      <UpdateOffer key={userId ?? ''} covered={isCovered} />
    </>
  )
}
