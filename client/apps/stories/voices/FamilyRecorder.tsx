import type { CastMember } from '../../../../shared/stories/records'
import { useShowing } from '../../../core/platform/showing'
import { Recorder } from './Recorder'
import { findFailed, forgetTake, saveTake } from './unsent'

type FamilyRecorderProps = {
  hero: CastMember
  /** The hero has this voice now; the answer may come long after the recorder was left. */
  onKept: (hero: CastMember) => void
  /** The same while the recorder is still open: the time to leave it. */
  onDone: (hero: CastMember) => void
  onClose: () => void
}

/** Records one of the family, and keeps the voice with the cast: on this device, until the service has it. */
export function FamilyRecorder({ hero, onKept, onDone, onClose }: FamilyRecorderProps) {
  const showing = useShowing()
  return (
    <Recorder
      name={hero.name}
      onClose={onClose}
      findEarlier={() => findFailed(hero.id)}
      onDrop={() => forgetTake(hero.id)}
      onSave={async (take, text) => {
        const recorded = await saveTake(hero.id, take, text ?? undefined)
        onKept(recorded)
        if (!showing.aborted) onDone(recorded)
      }}
    />
  )
}
