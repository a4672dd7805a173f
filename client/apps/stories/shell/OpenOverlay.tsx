/*
 * Turns the one screen that the app holds open into the component that draws it, and wires that
 * component to the app's data. Simple screens are filled in right in the switch, while the player,
 * the order form and the question about likes have components of their own below. Changes flow
 * back through family.reloadAll or app.afterAccountChange, and ways to another screen go through
 * the app's open functions. Nothing here decides which screen is open; it only asks the app to
 * open or close one.
 */
import type { ComponentChildren } from 'preact'
import { useEffect, useMemo, useRef, useState } from 'preact/hooks'
import type { StoryLibrary, StoryMark } from '../../../../shared/stories/records'
import { useFocusWithin } from '../../../kit/focus'
import { useInertBehind } from '../../../kit/inert'
import { useBookOpening } from '../art/bookOpening'
import { cultureBucket, sortByCulture } from '../browse/culture'
import { topicText } from '../content/aboutTexts'
import { readReadingHistory } from '../content/history'
import { groupTales, resolveAlias } from '../content/tales'
import type { OrderStart, TaleGroups } from '../order/props'
import type { App, AppScreen } from './app'
import { opinionOf } from './marks'
import * as overlays from './overlays'
import type { PlayerTarget } from './playerNews'
import { Player } from './screens'

/** What a tap is likely to want next. */
export const OFTEN_OPENED = [overlays.Search, overlays.Settings, overlays.Order]

/** The screen that is open above the tabs. */
export default function OpenOverlay({ app, screen }: { app: App; screen: AppScreen }) {
  const { family, library, openPlayer, view } = app
  const close = () => app.close(screen)
  const playFromLibrary = (id: string) => openPlayer(id, 'library')

  // Each case narrows the screen to its own fields, such as target or worldId. There is no
  // default, so a new overlay in AppScreen needs a case here before it shows anything.
  switch (screen.overlay) {
    case 'player':
      // The player gets its frame from OverAll; the story's id goes there too, for the opening of
      // the book.
      return (
        <OverAll storyId={screen.target.id}>
          <OpenPlayer app={app} target={screen.target} close={close} />
        </OverAll>
      )
    case 'order':
      return <OpenOrder app={app} start={screen.start} close={close} />
    case 'realm':
      return (
        <overlays.TaleWorld
          id={screen.worldId}
          years={view.years}
          who={app.who}
          kid={view.child}
          contentLang={app.contentLang}
          refreshKey={app.player.closings}
          onClose={close}
          onPlay={(id) => openPlayer(id, 'world')}
          onCompose={(world, pick) => app.openOrder({ world, pick })}
          onChanged={family.reloadAll}
        />
      )
    case 'card':
      return <overlays.HeroCard edit={screen.edit} onClose={close} onSaved={family.reloadAll} />
    case 'voice':
      return (
        <overlays.FamilyVoice
          hero={screen.hero}
          people={family.cast}
          onClose={close}
          onChanged={family.reloadAll}
        />
      )
    case 'library':
      // Until the library has arrived the screen counts as open but draws nothing; the render that
      // brings the library fills it. Search does the same.
      if (!library) return null
      return <overlays.Library {...shelfOf(library, screen.shelf)} onClose={close} onPlay={playFromLibrary} />
    case 'search':
      if (!library) return null
      return <overlays.Search lib={library} initial={screen.start} onClose={close} onPlay={playFromLibrary} />
    case 'likes':
      return <OpenLikes app={app} close={close} />
    case 'who':
      return <overlays.WhoSheet kids={view.kids} who={app.who} onWho={app.pickKid} onClose={close} />
    case 'settings':
      return (
        <overlays.Settings
          toys={app.toysChoice}
          onChanged={app.afterAccountChange}
          onChat={app.openChat}
          onPoll={() => app.open({ overlay: 'poll', kind: 'like', why: 'settings' })}
          onClose={close}
        />
      )
    case 'account':
      return <overlays.Account how={screen.how} onClose={close} onChanged={app.afterAccountChange} />
    case 'chat':
      return <overlays.Chat push={false} onReturned={app.afterAccountChange} onClose={close} />
    case 'poll':
      return <overlays.Poll kind={screen.kind} why={screen.why} onClose={close} />
    case 'whatsNew':
      return <overlays.WhatsNewSheet onClose={close} />
  }
}

/** A screen without a frame of its own; what it covers rests, and nobody can reach it. */
function OverAll({ storyId, children }: { storyId: string; children: ComponentChildren }) {
  // One ref serves all three hooks, so what rests behind, where the focus stays and what opens is
  // the same element.
  const screen = useRef<HTMLDivElement>(null)
  useInertBehind(screen)
  useFocusWithin(screen)
  useBookOpening(screen, storyId)
  // With a tabIndex of -1 the frame can take the focus from code, yet isn't a stop for the Tab
  // key.
  return (
    <div ref={screen} tabIndex={-1}>
      {children}
    </div>
  )
}

type Open = { app: App; close: () => void }

/** Asks about one child, and goes as soon as somebody has answered, be it on another phone. */
function OpenLikes({ app, close }: Open) {
  const { family, view } = app
  // Keeps the child that was without likes at the first render. Were it read anew each time, an
  // answer for one child could turn the sheet to the next.
  const [kid] = useState(view.withoutLikes)
  // Asks on while this child is still listed with an empty list of likes. One like, a child that
  // is gone, or likes that are undefined all end it.
  const isAsking = view.kids.some(({ id, likes }) => id === kid?.id && likes?.length === 0)
  useEffect(() => {
    // Runs after the first render as well, so a sheet that opens with no child to ask about closes
    // at once.
    if (!isAsking) close()
  }, [isAsking])
  return kid ? <overlays.LikesSheet kid={kid} onClose={close} onSaved={family.reloadAll} /> : null
}

function OpenOrder({ app, start, close }: Open & { start: OrderStart }) {
  const { family, library, view } = app
  // The reading history is read inside this memo, so it is looked at again only when the library
  // or the marks change, not at each render of the form.
  const tales = useMemo(() => talesToBorrowFrom(library, family.marks), [library, family.marks])
  // A failed load alone doesn't bar the form: a cast that is already known will do. While it is
  // neither known nor failed, the form opens with people undefined, which is not the same as an
  // empty family.
  if (family.failed && !family.isCastKnown) {
    return <overlays.NoFamily onRetry={family.reloadAll} onClose={close} />
  }
  return (
    <overlays.Order
      {...start}
      people={family.isCastKnown ? family.cast : undefined}
      own={family.own}
      age={view.years}
      selectedKid={view.chosen}
      tales={tales}
      onClose={close}
      onCard={app.openHeroCard}
      onPeople={family.reloadAll}
      onMade={family.reloadAll}
      onDone={app.openOrdered}
    />
  )
}

function OpenPlayer({ app, target, close }: Open & { target: PlayerTarget }) {
  const { family, library, open, player, view } = app
  // The player's key is the story's id. A target with the same id, as from leaveAtRest, changes
  // the props under the same key; another id makes a new player with fresh state.
  const turnTo = (next: PlayerTarget) => open({ overlay: 'player', target: next })
  /** Whoever comes back to this story finds it at rest: it doesn't begin to read by itself once more. */
  const leaveAtRest = () => turnTo({ id: target.id, source: target.source })
  return (
    <Player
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
      mark={opinionOf(family.marks, library, target.id)}
      more={library?.play}
      tales={library?.stories}
      aliases={library?.aliases}
      age={view.years}
      ages={view.ages}
      onMark={app.updateMark}
      onChanged={family.reloadAll}
      onDrawn={family.reloadDrawings}
      onEnd={player.noteEnd}
      onOpen={(id, _title, carryOver) => turnTo({ ...carryOver, id, source: 'after' })}
      onContinue={(prev, tale) => {
        // Must come before openOrder: the other way round, the player would be the last screen
        // asked for, and not the form.
        leaveAtRest()
        app.openOrder({ prev, prevTale: tale && { ...tale, id: prev } })
      }}
      onWorld={(worldId) => {
        leaveAtRest()
        app.openWorld(worldId)
      }}
      onJumpToShare={(id, mode) => turnTo({ id, source: 'own', share: { tab: 'video', mode } })}
      onShareSheetChange={player.noteSharing}
      onClose={() => {
        player.noteClosed()
        close()
      }}
    />
  )
}

function talesToBorrowFrom(library: StoryLibrary | undefined, marks: StoryMark[]): TaleGroups {
  // Marks and history may hold ids from an earlier time, so both go through the same aliases
  // before they are matched with the library's stories.
  const today = (id: string) => resolveAlias(library, id)
  const loved = marks.filter(({ fav }) => fav).map(({ storyId }) => today(storyId))
  const recent = readReadingHistory().map(({ id }) => today(id))
  // Without a library there are no stories to group, but the form still gets its groups.
  return groupTales(library?.stories ?? [], loved, recent)
}

/** One shelf of the library as the library sheet shows it. */
function shelfOf(library: StoryLibrary, shelf: string | undefined) {
  const { aliases, stories } = library
  // No shelf means the library as it is, and no title, so the sheet is left to its own.
  if (!shelf) return { lib: library }
  // The shelf 'classic' is not looked up as a topic; it takes the stories in an order that starts
  // from the library's language. For any other shelf, say 'sea', a story with topics 'sea' and
  // 'night' stays, while one with only 'night' or with no topics drops out.
  const shown =
    shelf === 'classic'
      ? sortByCulture(stories, cultureBucket(library.lang))
      : stories.filter((story) => story.topics?.includes(shelf))
  // Only aliases and stories are carried over; a shelf's lib has no other field of the library.
  return { lib: { aliases, stories: shown }, title: topicText(shelf) }
}
