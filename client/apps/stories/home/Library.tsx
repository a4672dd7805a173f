import type { LibraryStory, StoryLibrary } from '../../../../shared/stories/records'

export type LibraryProps = {
  lib: Pick<StoryLibrary, 'aliases'> & { stories: LibraryStory[] }
  title?: string
  onClose: () => void
  onPlay: (storyId: string) => void
}

export default function Library(_: LibraryProps) {
  return null
}
