import { useState } from 'preact/hooks'
import type { CastMember } from '../../../../shared/stories/records'
import { uploadVoiceSample } from '../content/voiceSamples'
import { Recorder } from '../voices/Recorder'
import { WhoPick } from '../voices/WhoPick'

type VoiceRecordingProps = {
  people: CastMember[]
  onRecorded: (hero: CastMember) => void
  onClose: () => void
}

/** Records a relative who is to read in the open story; the book waits below. */
export default function VoiceRecording({ people, onRecorded, onClose }: VoiceRecordingProps) {
  const [hero, setHero] = useState<CastMember>()
  if (!hero) return <WhoPick people={people} onPicked={setHero} onClose={onClose} />
  return (
    <Recorder
      name={hero.name}
      onSave={async (data, text) => onRecorded(await uploadVoiceSample(hero.id, data, text ?? undefined))}
      onClose={onClose}
    />
  )
}
