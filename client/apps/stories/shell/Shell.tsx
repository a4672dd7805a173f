import { useCallback, useEffect, useState } from 'preact/hooks'
import { quietly } from '../../../core/platform/jobs'
import { safeGet, safeSet } from '../../../core/platform/storage'
import { AuthProvider } from '../../../core/session/profile'
import { getToken } from '../../../core/session/token'
import { useOverlay } from '../../../kit/back'
import {
  isWelcomed,
  kidDrafts,
  markWelcomed,
  selectedKidId,
  setSelectedKidId,
  toysSetting,
  uploadKidDrafts,
  useMediaQuery,
} from '../content/history'
import { useStoryLangs } from '../content/langs'
import { Home, KidChip, type SearchStart, SettingsButton } from '../home/Home'
import type { PlayerSource } from '../player/inputs'
import { Dock } from './Dock'
import { isBeingMade, useFamily, useMakingPoll } from './family'
import { knownKid, viewKids } from './kids'
import { useLibrary } from './library'
import { OpenOverlay, type OverlayId } from './OpenOverlay'
import { usePlayerTarget } from './player'
import { useReturn } from './return'
import styles from './Shell.module.css'
import * as screens from './screens'
import { TopBar } from './TopBar'
import { type TabId, tabsFor } from './tabs'

const WIDE = '(min-width: 1024px) and (min-height: 541px)'
const STORED_AGE = 'stories.age'
const FIRST_AGE = 4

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
  const [defaultAge] = useState(storedAge)
  const [chosenId, setChosenId] = useState(selectedKidId)
  const [toys] = useState(toysSetting)
  const [welcome, setWelcome] = useState(firstStep)
  const [shelf, setShelf] = useState<string>()
  const [searchStart, setSearchStart] = useState<SearchStart>()
  const isWide = useMediaQuery(WIDE)
  const lang = useStoryLangs()[0] ?? 'en'

  const family = useFamily()
  const who = knownKid(family.cast, family.isLoaded, chosenId)
  const view = viewKids(family.cast, who, defaultAge)
  const kidsKey = JSON.stringify(view.kids.map(({ id, born, likes }) => [id, born, likes]))
  const showFailure = useCallback(() => family.setFailed(true), [family.setFailed])
  const { library, reloadLibrary } = useLibrary({ years: view.years, who, lang }, kidsKey, showFailure)
  const player = usePlayerTarget({ library, own: family.own })
  const hasToys = Boolean(library?.play?.length) && (toys ?? view.isToyAge)

  const { reloadAll } = family
  const reloadEverything = useCallback(
    (isAsked = false) => {
      void reloadAll()
      void reloadLibrary(isAsked)
    },
    [reloadAll, reloadLibrary],
  )
  useReturn(reloadEverything)
  useMakingPoll(family.own.some(isBeingMade) && overlay.current !== 'order', family.setOwn)

  useEffect(() => {
    void reloadAll()
    if (kidDrafts().length > 0) void quietly(() => uploadKidDrafts().then(reloadAll))
  }, [reloadAll])

  useEffect(() => {
    safeSet(STORED_AGE, String(view.years))
  }, [view.years])

  const openPlayer = (id: string, source?: PlayerSource) => {
    player.choose(id, source)
    overlay.open('player')
  }
  const finishWelcome = () => {
    markWelcomed()
    setWelcome(undefined)
  }
  const openSettings = () => overlay.open('settings')
  const onAge = () => (view.child ? overlay.open('card') : setWelcome('kid'))

  if (welcome) {
    return (
      <screens.Welcome
        start={welcome}
        onClose={finishWelcome}
        onSignIn={() => overlay.open('account')}
        onSaved={reloadAll}
        onPlay={(id) => {
          finishWelcome()
          openPlayer(id, 'welcome')
        }}
        onEdit={finishWelcome}
      />
    )
  }

  const tabs = tabsFor(hasToys)
  const chip = {
    kids: view.kids,
    child: view.child ?? undefined,
    who,
    years: view.years,
    onAge,
    onPick: () => overlay.open('who'),
  }
  return (
    <div class={styles.page} data-dock={isWide ? undefined : ''}>
      {isWide && (
        <TopBar tabs={tabs} current={tab} onSelect={setTab}>
          <KidChip {...chip} />
          <SettingsButton onSettings={openSettings} />
        </TopBar>
      )}
      {tab === 'stories' && (
        <Home
          own={family.own}
          lib={library}
          child={view.child ?? undefined}
          kids={view.kids}
          who={who}
          years={view.years}
          failed={family.failed}
          inTopbar={isWide}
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
          onRetry={() => reloadEverything(true)}
          onPickWho={() => overlay.open('who')}
          onAge={onAge}
        />
      )}
      {!isWide && <Dock tabs={tabs} current={tab} onSelect={setTab} />}
      <OpenOverlay
        current={overlay.current}
        close={overlay.close}
        library={library}
        shelf={shelf}
        searchStart={searchStart}
        family={family}
        view={view}
        player={player}
        openPlayer={openPlayer}
        who={who}
        open={overlay.open}
        pickKid={(id) => {
          setSelectedKidId(id)
          setChosenId(id)
        }}
      />
    </div>
  )
}

/** Where the first run begins; none for a family that knows the app. */
const firstStep = (): 'cover' | 'kid' | undefined => (isWelcomed() || getToken() ? undefined : 'cover')

function storedAge(): number {
  const stored = Number(safeGet(STORED_AGE))
  return stored >= 2 && stored <= 7 ? stored : FIRST_AGE
}
