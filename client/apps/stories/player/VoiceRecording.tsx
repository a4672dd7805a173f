import { useState } from 'preact/hooks'
import type { CastMember } from '../../../../shared/stories/records'
import { FamilyRecorder } from '../voices/FamilyRecorder'
import { WhoPick } from '../voices/WhoPick'

type VoiceRecordingProps = {
  people: CastMember[]
  onKept: () => void
  onDone: (hero: CastMember) => void
  onClose: () => void
}

/** Records a relative who is to read in the open story; the book waits below. */
export default function VoiceRecording({ people, onKept, onDone, onClose }: VoiceRecordingProps) {
  const [hero, setHero] = useState<CastMember>()
  if (!hero) return <WhoPick people={people} onPicked={setHero} onClose={onClose} />
  return <FamilyRecorder hero={hero} onKept={onKept} onDone={onDone} onClose={onClose} />
}
