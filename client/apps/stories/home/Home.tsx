import type { ComponentChildren } from 'preact'
import type { CastMember, LibraryStory, OwnStory, StoryLibrary } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'
import { SettingsIcon } from '../../../kit/icons'

export type SearchStart = { panel?: 'theme' | 'worry'; focus?: boolean }

export type HomeProps = {
  own: OwnStory[]
  lib?: StoryLibrary
  child?: CastMember
  kids: CastMember[]
  /** The kid whose stories are shown; none for all kids. */
  who: string | null
  years: number
  failed: boolean
  inTopbar: boolean
  invite?: ComponentChildren
  onPlay: (storyId: string) => void
  onCompose: (continuedId?: string) => void
  /** None for the whole library, `classic` or a topic. */
  onLibrary: (shelf?: string) => void
  onSearch: (start?: SearchStart) => void
  onSettings: () => void
  onRetry: () => void
  onPickWho: () => void
  onAge: () => void
}

export function Home({ lib, failed, inTopbar, onPlay, onSettings, onRetry }: HomeProps) {
  return (
    <main style={{ padding: 'var(--s5) var(--gutter)' }}>
      {!inTopbar && (
        <header style={{ display: 'flex', justifyContent: 'space-between' }}>
          <h1>{translate('sat.stories')}</h1>
          <SettingsButton onSettings={onSettings} />
        </header>
      )}
      {failed && !lib && (
        <button type="button" class={controls.main} onClick={onRetry}>
          {translate('err.again')}
        </button>
      )}
      {lib?.stories.map((story: LibraryStory) => (
        <button key={story.id} type="button" class={controls.second} onClick={() => onPlay(story.id)}>
          {story.title}
        </button>
      ))}
    </main>
  )
}

export type KidChipProps = {
  kids: CastMember[]
  child?: CastMember
  who: string | null
  years: number
  onAge: () => void
  onPick: () => void
}

export function KidChip({ child, years, kids, onAge, onPick }: KidChipProps) {
  return (
    <button type="button" class={controls.chip} onClick={kids.length > 1 ? onPick : onAge}>
      {child?.name ?? years}
    </button>
  )
}

export function SettingsButton({ onSettings }: { onSettings: () => void }) {
  return (
    <button type="button" class={controls.round} aria-label={translate('set.title')} onClick={onSettings}>
      <SettingsIcon />
    </button>
  )
}

export type WhoSheetProps = {
  kids: CastMember[]
  who: string | null
  onWho: (kidId: string | null) => void
  onClose: () => void
}

export function WhoSheet(_: WhoSheetProps) {
  return null
}
