import type { ComponentChildren } from 'preact'
import { useRef } from 'preact/hooks'
import type { StoryLibrary, StoryMark } from '../../../../shared/stories/records'
import { useInertBehind } from '../../../kit/inert'
import { cultureBucket, sortByCulture } from '../browse/culture'
import { topicText } from '../content/aboutTexts'
import { resolveAlias } from '../content/tales'
import type { App } from './app'
import * as screens from './screens'

/** The screen that is open above the tabs. */
export function OpenOverlay({ app }: { app: App }) {
  const { close, family, library, openPlayer, overlay, view } = app
  const playFromLibrary = (id: string) => openPlayer(id, 'library')

  switch (overlay) {
    case undefined:
      return null
    case 'player':
      return (
        <OverAll>
          <OpenPlayer app={app} />
        </OverAll>
      )
    case 'library':
      if (!library) return null
      return <screens.Library {...shelfOf(library, app.shelf)} onClose={close} onPlay={playFromLibrary} />
    case 'search':
      if (!library) return null
      return (
        <screens.Search lib={library} initial={app.searchStart} onClose={close} onPlay={playFromLibrary} />
      )
    case 'likes':
      if (!view.withoutLikes) return null
      return <screens.LikesSheet kid={view.withoutLikes} onClose={close} onSaved={family.reloadAll} />
    case 'who':
      return <screens.WhoSheet kids={view.kids} who={app.who} onWho={app.pickKid} onClose={close} />
    case 'settings':
      return <screens.Settings toys={app.toysChoice} onClose={close} />
    case 'whatsNew':
      return <screens.WhatsNewSheet onClose={close} />
    default:
      return <screens.NotYet onClose={close} />
  }
}

/** A screen without a frame of its own; what it covers rests, and nobody can reach it. */
function OverAll({ children }: { children: ComponentChildren }) {
  const screen = useRef<HTMLDivElement>(null)
  useInertBehind(screen)
  return (
    <div ref={screen} style={{ display: 'contents' }}>
      {children}
    </div>
  )
}

function OpenPlayer({ app }: { app: App }) {
  const { close, family, library, open, player, view } = app
  const { target } = player
  if (!target) return null
  return (
    <screens.Player
      // Another story is another player.
      key={target.id}
      id={target.id}
      initialAutoPlay={target.autoPlay}
      initialKid={target.kid}
      initialLight={target.light}
      initialShare={target.share}
      source={target.source}
      ofDayId={library?.ofDay}
      people={family.cast}
      mark={markOfStory(family.marks, library, target.id)}
      more={library?.play}
      tales={library?.stories}
      aliases={library?.aliases}
      age={view.years}
      ages={view.ages}
      onMark={family.updateMark}
      onChanged={family.reloadAll}
      onDrawn={family.reloadDrawings}
      onEnd={player.noteEnd}
      onOpen={(id, _title, carryOver) => player.moveOn(id, carryOver)}
      onContinue={() => open('order')}
      onWorld={() => open('realm')}
      onJumpToShare={player.jumpToShare}
      onShareSheetChange={player.noteSharing}
      onClose={() => {
        player.noteClosed()
        close()
      }}
    />
  )
}

/** One shelf of the library as the library sheet shows it. */
function shelfOf(library: StoryLibrary, shelf: string | undefined) {
  const { aliases, stories } = library
  if (!shelf) return { lib: library }
  const shown =
    shelf === 'classic'
      ? sortByCulture(stories, cultureBucket(library.lang))
      : stories.filter((story) => story.topics?.includes(shelf))
  return { lib: { aliases, stories: shown }, title: topicText(shelf) }
}

/** A story's own mark, else the one it was given under an earlier id. */
function markOfStory(marks: StoryMark[], library: StoryLibrary | undefined, id: string) {
  return (
    marks.find((mark) => mark.storyId === id) ??
    marks.find((mark) => resolveAlias(library, mark.storyId) === id)
  )
}
