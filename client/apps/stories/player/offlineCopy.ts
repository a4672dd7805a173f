import { useEffect, useState } from 'preact/hooks'
import type { AudioTrack, Story } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { autoSaveOwnStory, canSaveOffline, removeSaved, saveStoryOffline } from '../content/offline'
import { useSavedAudio } from '../content/saved'
import type { OfflineCopy } from './book/props'

type Notes = { tell: (error: unknown) => void; clearNote: () => void }

/** The copy of a story that plays without a network; an own story is kept by itself. */
export function useOfflineCopy(
  story: Story,
  track: AudioTrack | undefined,
  { tell, clearNote }: Notes,
): OfflineCopy | undefined {
  const savedAudio = useSavedAudio(story.id)
  const [isSaving, setSaving] = useState(false)
  const isReady = track?.status === 'ready'

  useEffect(() => {
    if (story.mine && !story.drawing && isReady) void quietly(() => autoSaveOwnStory(story, track))
  }, [story.id, story.drawing, track?.id, isReady])

  if (!canSaveOffline() || !track || !isReady) return undefined

  async function save(narration: AudioTrack) {
    setSaving(true)
    clearNote()
    try {
      await saveStoryOffline(story, narration)
    } catch (error) {
      tell(error)
    }
    setSaving(false)
  }

  const isSaved = savedAudio === track.id
  return {
    state: isSaving ? 'busy' : isSaved ? 'done' : 'none',
    onSave: () => void save(track),
    onForget: () => void removeSaved(story.id),
  }
}
