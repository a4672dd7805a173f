import type { StoryLibrary } from '../../../../shared/stories/records'

export type SearchProps = {
  lib: StoryLibrary
  initial?: { panel?: 'theme' | 'worry'; focus?: boolean }
  onClose: () => void
  onPlay: (storyId: string) => void
}

export default function Search(_: SearchProps) {
  return null
}
