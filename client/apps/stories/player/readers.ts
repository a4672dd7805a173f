import { useMemo } from 'preact/hooks'
import type { CastMember, Story } from '../../../../shared/stories/records'
import { useStore } from '../../../core/platform/store'
import type { ReaderChoice } from './book/props'
import { familyVoices, speakingRoles } from './casting'
import type { Session } from './session'

/** Who reads the story, and which voices of the family could. */
export function useReaders(
  story: Story,
  people: CastMember[],
  { state, chooseCasting }: Session,
  onRecord: (slot: string) => void,
): ReaderChoice {
  const { casting } = useStore(state)
  const family = useMemo(() => familyVoices(people), [people])
  const roles = useMemo(() => speakingRoles(story, family), [story, family])
  return {
    voices: [],
    own: { roles, family, casting, onCast: (chosen) => void chooseCasting(chosen), onRecord },
  }
}
