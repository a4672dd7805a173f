import type { CastMember } from '../../../../shared/stories/records'
import { useShowing } from '../../../core/platform/showing'
import { uploadVoiceSample } from '../content/voiceSamples'
import { Recorder } from './Recorder'

type FamilyRecorderProps = {
  hero: CastMember
  /** The hero has this voice now; the answer may come long after the recorder was left. */
  onKept: (hero: CastMember) => void
  /** The same while the recorder is still open: the time to leave it. */
  onDone: (hero: CastMember) => void
  onClose: () => void
}

/** Records one of the family, and keeps the voice with the cast. */
export function FamilyRecorder({ hero, onKept, onDone, onClose }: FamilyRecorderProps) {
  const showing = useShowing()
  return (
    <Recorder
      name={hero.name}
      onClose={onClose}
      onSave={async (data, text) => {
        const recorded = await uploadVoiceSample(hero.id, data, text ?? undefined)
        onKept(recorded)
        if (!showing.aborted) onDone(recorded)
      }}
    />
  )
}
