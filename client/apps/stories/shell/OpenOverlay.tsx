import type { StoryLibrary, StoryMark } from '../../../../shared/stories/records'
import { hasTextKey, translate } from '../../../core/text/catalogue'
import { resolveAlias } from '../content/client'
import { cultureBucket, sortByCulture } from '../home/culture'
import { type SearchStart, WhoSheet } from '../home/Home'
import type { PlayerSource } from '../player/inputs'
import type { useFamily } from './family'
import type { viewKids } from './kids'
import type { usePlayerTarget } from './player'
import * as screens from './screens'

/** The screens that open above the tabs, one at a time. */
export type OverlayId =
  | 'library'
  | 'search'
  | 'order'
  | 'player'
  | 'realm'
  | 'card'
  | 'voice'
  | 'settings'
  | 'chat'
  | 'poll'
  | 'account'
  | 'likes'
  | 'who'
  | 'whatsNew'

export type OverlaySubjects = {
  current?: OverlayId
  close: () => void
  open: (overlay: OverlayId) => void
  family: ReturnType<typeof useFamily>
  view: ReturnType<typeof viewKids>
  library?: StoryLibrary
  /** Which shelf the library sheet lists; none for all of it. */
  shelf?: string
  searchStart?: SearchStart
  player: ReturnType<typeof usePlayerTarget>
  openPlayer: (id: string, source: PlayerSource) => void
  who: string | null
  pickKid: (kidId: string | null) => void
}

export function OpenOverlay(props: OverlaySubjects) {
  const { current, close, family, library, openPlayer, view } = props
  if (!current) return null
  const playFromLibrary = (id: string) => openPlayer(id, 'library')

  if (current === 'player') return <OpenPlayer {...props} />
  if (current === 'library') {
    return library ? (
      <screens.Library {...shelfOf(library, props.shelf)} onClose={close} onPlay={playFromLibrary} />
    ) : null
  }
  if (current === 'search') {
    return library ? (
      <screens.Search lib={library} initial={props.searchStart} onClose={close} onPlay={playFromLibrary} />
    ) : null
  }
  if (current === 'likes') {
    return view.withoutLikes ? (
      <screens.LikesSheet kid={view.withoutLikes} onClose={close} onSaved={family.reloadAll} />
    ) : null
  }
  if (current === 'who') {
    return <WhoSheet kids={view.kids} who={props.who} onWho={props.pickKid} onClose={close} />
  }
  if (current === 'whatsNew') return <screens.WhatsNewSheet onClose={close} />
  return <screens.NotYet onClose={close} />
}

function OpenPlayer(props: OverlaySubjects) {
  const { close, family, library, open, player, view } = props
  const { target } = player
  if (!target) return null
  return (
    <screens.Player
      key={target.id}
      id={target.id}
      initialAutoPlay={target.autoPlay}
      initialKid={target.kid}
      initialLight={target.light}
      source={target.source}
      initialShare={target.share}
      ofDayId={library?.ofDay}
      people={family.cast}
      mark={markOfStory(family.marks, library, target.id)}
      onMark={family.updateMark}
      onClose={() => {
        player.noteClosed()
        close()
      }}
      onChanged={family.reloadAll}
      onContinue={() => open('order')}
      onEnd={player.noteEnd}
      onOpen={(id, _title, carryOver) => player.moveOn(id, carryOver)}
      onWorld={() => open('realm')}
      onJumpToShare={player.jumpToShare}
      onShareSheetChange={player.noteSharing}
      more={library?.play}
      tales={library?.stories}
      aliases={library?.aliases}
      age={view.years}
      ages={view.ages}
      onDrawn={family.reloadDrawings}
    />
  )
}

/** One shelf of the library as the library sheet shows it. */
function shelfOf(library: StoryLibrary, shelf: string | undefined) {
  const { aliases, stories } = library
  if (!shelf) return { lib: library }
  if (shelf === 'classic') {
    const classics = sortByCulture(stories, cultureBucket(library.lang))
    return { lib: { aliases, stories: classics }, title: translate('st.shelf.classic') }
  }
  const title = `st.topic.${shelf}`
  return {
    lib: { aliases, stories: stories.filter((story) => story.topics?.includes(shelf)) },
    title: hasTextKey(title) ? translate(title) : undefined,
  }
}

/** A story's own mark, else the one it was given under an earlier id. */
function markOfStory(marks: StoryMark[], library: StoryLibrary | undefined, id: string) {
  return (
    marks.find((mark) => mark.storyId === id) ??
    marks.find((mark) => resolveAlias(library, mark.storyId) === id)
  )
}
