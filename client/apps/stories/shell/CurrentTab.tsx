import { Home } from '../home/Home'
import { mayBeInvited } from '../support/newcomers'
import type { App } from './app'
import * as screens from './screens'

// On its way before Home is drawn: the later it comes, the more it moves tonight's story.
if (mayBeInvited()) void screens.PollOffer.load()

/** The screen of the selected tab. */
export function CurrentTab({ app, onAge }: { app: App; onAge: () => void }) {
  const { family, library, openPlayer, openSettings, view } = app
  const shared = { inTopbar: app.isWide, onSettings: openSettings }

  if (app.tab === 'library') {
    return (
      <screens.Bookshelf
        {...shared}
        own={family.own}
        lib={library}
        favs={family.marks.filter(({ fav }) => fav).map(({ storyId }) => storyId)}
        onPlay={(id) => openPlayer(id, 'bookshelf')}
      />
    )
  }
  if (app.tab === 'play') {
    const toys = {
      items: library?.play ?? [],
      years: view.chosen ? view.years : view.youngest,
      onPlay: (id: string) => openPlayer(id, 'toys'),
    }
    return (
      <screens.PlayTab
        {...shared}
        title={app.tabs.find(({ id }) => id === 'play')?.label ?? ''}
        toys={app.hasToys ? toys : undefined}
        Coloring={screens.Coloring}
        own={family.own}
        lib={library}
        cast={family.cast}
        drawings={family.drawings}
        age={view.years}
        ages={view.ages}
        onDrawn={family.reloadDrawings}
      />
    )
  }
  if (app.tab === 'world') {
    return (
      <screens.WorldTab
        {...shared}
        cast={family.cast}
        wait={
          !family.isCastKnown && <screens.FamilyWait hasFailed={family.failed} onRetry={family.reloadAll} />
        }
        onCard={app.openHeroCard}
        onVoice={app.openFamilyVoice}
        onChanged={family.reloadAll}
      />
    )
  }
  return (
    <Home
      {...shared}
      own={family.own}
      lib={library}
      child={view.child}
      kids={view.kids}
      who={app.who}
      years={view.years}
      failed={family.failed}
      invite={
        mayBeInvited() && (
          <screens.PollOffer
            ownStories={family.own.length}
            onOpen={(occasion) => app.open({ overlay: 'poll', ...occasion })}
          />
        )
      }
      onPlay={(id) => openPlayer(id)}
      onCompose={(prev) => app.openOrder({ prev })}
      onLibrary={app.openLibrary}
      onSearch={app.openSearch}
      onRetry={() => app.reload(true)}
      onPickWho={app.pickWho}
      onAge={onAge}
    />
  )
}
