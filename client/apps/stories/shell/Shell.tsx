import { useEffect, useState } from 'preact/hooks'
import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { AuthProvider } from '../../../core/session/profile'
import { getToken } from '../../../core/session/token'
import { useOverlay } from '../../../kit/back'
import { isWelcomed, kidDrafts, markWelcomed, uploadKidDrafts, useMediaQuery } from '../content/history'
import { Home, KidChip, type SearchStart, SettingsButton } from '../home/Home'
import type { PlayerSource } from '../player/inputs'
import { Dock } from './Dock'
import { OpenOverlay, type OverlayId } from './OpenOverlay'
import { usePlayerTarget } from './player'
import styles from './Shell.module.css'
import * as screens from './screens'
import { useStories } from './stories'
import { TopBar } from './TopBar'
import { type TabId, tabsFor } from './tabs'

const WIDE = '(min-width: 1024px) and (min-height: 541px)'

export default function Shell() {
  return (
    <AuthProvider>
      <AppShell />
    </AuthProvider>
  )
}

function AppShell() {
  const overlay = useOverlay<OverlayId>()
  const [tab, setTab] = useState<TabId>('stories')
  const [wasWelcomed] = useState(isWelcomed)
  const [welcome, setWelcome] = useState(firstStep)
  const [shelf, setShelf] = useState<string>()
  const [searchStart, setSearchStart] = useState<SearchStart>()
  const isWide = useMediaQuery(WIDE)

  const stories = useStories(overlay.current)
  const { family, library, view, who } = stories
  const player = usePlayerTarget(library, family.own)
  useStartOf(family.reloadAll, () => overlay.open('settings'))

  const openPlayer = (id: string, source?: PlayerSource) => {
    player.choose(id, source)
    overlay.open('player')
  }
  const finishWelcome = () => {
    markWelcomed()
    setWelcome(undefined)
  }
  const openSettings = () => overlay.open('settings')
  const openCard = () => overlay.open('card')
  const onAge = () => (view.child ? openCard() : setWelcome('kid'))
  const pickWho = () => overlay.open('who')

  const prompts = (
    <screens.Prompts
      isWelcomed={wasWelcomed}
      isWelcoming={welcome !== undefined}
      overlay={overlay.current}
      open={overlay.open}
      hasKidWithoutLikes={view.withoutLikes !== undefined}
      isSharing={player.isSharing}
      closings={player.closings}
    />
  )

  if (welcome) {
    return (
      <>
        <screens.Welcome
          start={welcome}
          onClose={finishWelcome}
          onSignIn={() => overlay.open('account')}
          onSaved={family.reloadAll}
          onPlay={(id) => {
            finishWelcome()
            openPlayer(id, 'welcome')
          }}
          onEdit={() => {
            finishWelcome()
            if (view.kids.length === 1) openCard()
            else setTab('world')
          }}
        />
        {overlay.current === 'account' && <screens.NotYet onClose={overlay.close} />}
        {prompts}
      </>
    )
  }

  const tabs = tabsFor(stories.hasToys)
  const inTopbar = isWide
  return (
    <div class={styles.page} data-dock={isWide ? undefined : ''}>
      {isWide && (
        <TopBar tabs={tabs} current={tab} onSelect={setTab}>
          <KidChip
            kids={view.kids}
            child={view.child}
            who={who}
            years={view.years}
            onAge={onAge}
            onPick={pickWho}
          />
          <SettingsButton onSettings={openSettings} />
        </TopBar>
      )}
      {tab === 'stories' && (
        <Home
          own={family.own}
          lib={library}
          child={view.child}
          kids={view.kids}
          who={who}
          years={view.years}
          failed={family.failed}
          inTopbar={inTopbar}
          onPlay={(id) => openPlayer(id)}
          onCompose={() => overlay.open('order')}
          onLibrary={(wanted) => {
            setShelf(wanted)
            overlay.open('library')
          }}
          onSearch={(start) => {
            setSearchStart(start)
            overlay.open('search')
          }}
          onSettings={openSettings}
          onRetry={() => stories.reload(true)}
          onPickWho={pickWho}
          onAge={onAge}
        />
      )}
      {tab === 'library' && (
        <screens.Bookshelf
          own={family.own}
          lib={library}
          favs={family.marks.filter(({ fav }) => fav).map(({ storyId }) => storyId)}
          inTopbar={inTopbar}
          onPlay={(id) => openPlayer(id, 'bookshelf')}
          onSettings={openSettings}
        />
      )}
      {tab === 'play' && (
        <screens.PlayTab
          title={tabs.find(({ id }) => id === 'play')?.label ?? ''}
          inTopbar={inTopbar}
          toys={
            stories.hasToys
              ? {
                  items: library?.play ?? [],
                  years: view.chosen ? view.years : view.youngest,
                  onPlay: (id) => openPlayer(id, 'toys'),
                }
              : undefined
          }
          own={family.own}
          lib={library}
          cast={family.cast}
          drawings={family.drawings}
          age={view.years}
          ages={view.ages}
          onDrawn={family.reloadDrawings}
          onSettings={openSettings}
        />
      )}
      {tab === 'world' && (
        <screens.WorldTab
          cast={family.cast}
          inTopbar={inTopbar}
          onCard={openCard}
          onVoice={() => overlay.open('voice')}
          onSettings={openSettings}
          onChanged={family.reloadAll}
        />
      )}
      {!isWide && <Dock tabs={tabs} current={tab} onSelect={setTab} />}
      <OpenOverlay
        current={overlay.current}
        open={overlay.open}
        close={overlay.close}
        library={library}
        shelf={shelf}
        searchStart={searchStart}
        family={family}
        view={view}
        who={who}
        pickKid={stories.pickKid}
        player={player}
        openPlayer={openPlayer}
      />
      {prompts}
    </div>
  )
}

/** What happens once, when the app has opened. */
function useStartOf(reloadAll: () => Promise<void>, openSettings: () => void) {
  useEffect(() => {
    if (isNative()) void import('./phone').then((phone) => phone.confirmRunningBundle())
    if (takeSettingsWish()) openSettings()
    void reloadAll()
    if (kidDrafts().length > 0) void quietly(() => uploadKidDrafts().then(reloadAll))
  }, [])
}

/** A change of language loads the page again, on the settings it was made on. */
function takeSettingsWish(): boolean {
  const url = new URL(location.href)
  if (!url.searchParams.has('settings')) return false
  url.searchParams.delete('settings')
  history.replaceState(history.state, '', url)
  return true
}

/** Where the first run begins; none for a family that knows the app. */
const firstStep = (): 'cover' | 'kid' | undefined => (isWelcomed() || getToken() ? undefined : 'cover')
