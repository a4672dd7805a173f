/*
 * Puts the whole app together: one app object is made in AppShell and handed to everything below
 * it. Two states choose what is seen: a firstStep shows the first run, none shows the pages, and
 * an outdated build hides both. Prompts and Background join later, through Settled, which also
 * loads the other screens ahead of their first tap. Prompts reports back whether the build is
 * outdated, so that answer can come only after the first screen has been seen.
 */
import type { ComponentChildren } from 'preact'
import { useEffect, useRef, useState } from 'preact/hooks'
import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { AuthProvider } from '../../../core/session/profile'
import { getToken } from '../../../core/session/token'
import { useLatest } from '../../../kit/latest'
import { lazyScreen } from '../../../kit/lazyScreen'
import { connectPortraits } from '../../../kit/portraits'
import { SettingsButton } from '../../../kit/TabHead'
import { isWelcomed, markWelcomed } from '../content/choices'
import { IsCovered } from '../content/history'
import { kidDrafts } from '../content/kidDrafts'
import { portraitUrl } from '../content/links'
import { KidChip } from '../home/KidChip'
import { type App, useApp } from './app'
import { CurrentTab } from './CurrentTab'
import { Dock } from './Dock'
import type { FirstStep } from './FirstRun'
import styles from './Shell.module.css'
import * as screens from './screens'
import { startServices } from './services'
import { TopBar } from './TopBar'

// Runs once, when the module is loaded, and so before the first component here renders.
connectPortraits(portraitUrl)

/**
 * AppShell is a component of its own so that its hooks, and all below it, run inside AuthProvider.
 */
export default function Shell() {
  return (
    <AuthProvider>
      <AppShell />
    </AuthProvider>
  )
}

/**
 * Settled needs this import too, for OFTEN_OPENED; both calls get the same module.
 */
const loadOverlay = () => import('./OpenOverlay')
const OpenOverlay = lazyScreen(() => {
  // What opens first is most likely a story.
  void quietly(screens.Player.warm)
  return loadOverlay()
})

function AppShell() {
  const app = useApp()
  // Read once, at the start. finishWelcome sets the mark later, but Prompts has to know how things
  // stood when the app opened.
  const [wasWelcomed] = useState(isWelcomed)
  // Either the mark or a token is enough to skip the cover. The step 'kid' never comes from here,
  // only from onAge.
  const [firstStep, setFirstStep] = useState<FirstStep | undefined>(() =>
    wasWelcomed || getToken() ? undefined : 'cover',
  )
  const [isOutdated, setOutdated] = useState(false)
  useStartOf(app)

  const finishWelcome = () => {
    markWelcomed()
    setFirstStep(undefined)
  }
  const { child } = app.view
  // With no child known, this leaves the pages for the first run, at the step that asks for one.
  const onAge = () => (child ? app.openHeroCard(child) : setFirstStep('kid'))

  return (
    <>
      {!isOutdated && firstStep && <screens.FirstRun app={app} start={firstStep} finish={finishWelcome} />}
      {!isOutdated && !firstStep && <Pages app={app} onAge={onAge} />}
      <Settled>
        <screens.Background
          library={app.library}
          own={app.family.own}
          isOrdering={app.screen?.overlay === 'order'}
          onOwn={app.family.setOwn}
          onDrawn={app.family.reloadDrawings}
        />
        <screens.Prompts
          isWelcomed={wasWelcomed}
          isWelcoming={firstStep !== undefined}
          isOutdated={isOutdated}
          onOutdated={setOutdated}
          overlay={app.screen?.overlay}
          open={app.open}
          accountChanges={app.accountChanges}
          hasMadeAnything={hasMadeAnything(app.family)}
          hasKidWithoutLikes={app.view.withoutLikes !== undefined}
          takeReviewKind={app.player.takeReviewKind}
          isSharing={app.player.isSharing}
          closings={app.player.closings}
          onRestored={() => {
            // An account that is restored during the first run ends it, and the pages take its
            // place while the family's data is still being read.
            finishWelcome()
            return app.afterAccountChange()
          }}
          onLeft={app.afterAccountChange}
        />
      </Settled>
    </>
  )
}

/** A family's own stories and voices can't be had again. */
const hasMadeAnything = ({ own, cast }: App['family']) => own.length > 0 || cast.some(({ sample }) => sample)

function Pages({ app, onAge }: { app: App; onAge: () => void }) {
  const { isWide, tab, tabs, selectTab, view } = app
  const [firstTab] = useState(tab)
  const hasTurned = useRef(false)
  // Once true, it stays true: going from the first tab to another and back still counts as turned.
  // It is set while rendering, so the very render that shows the new tab already carries
  // data-turned.
  hasTurned.current ||= tab !== firstTab
  return (
    <>
      <div
        class={styles.page}
        data-dock={isWide ? undefined : ''}
        data-turned={hasTurned.current || undefined}
      >
        {isWide && (
          <TopBar
            title={tabs.find(({ id }) => id === tab)?.title ?? ''}
            tabs={tabs}
            current={tab}
            onSelect={selectTab}
          >
            <KidChip
              kids={view.kids}
              child={view.child}
              who={app.who}
              years={view.years}
              onAge={onAge}
              onPick={app.pickWho}
            />
            <SettingsButton onSettings={app.openSettings} />
          </TopBar>
        )}
        <IsCovered.Provider value={app.screen?.overlay === 'player'}>
          <CurrentTab app={app} onAge={onAge} />
        </IsCovered.Provider>
        {!isWide && <Dock tabs={tabs} current={tab} onSelect={selectTab} />}
      </div>
      {app.screen && <OpenOverlay app={app} screen={app.screen} />}
    </>
  )
}

const SETTLED_AFTER_MS = 1_000
const TABS = [screens.Bookshelf, screens.PlayTab, screens.WorldTab]

/** What the first screen can do without comes when it has had its time. */
function Settled({ children }: { children: ComponentChildren }) {
  const [isSettled, setSettled] = useState(false)
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout>
    const loadTheRest = async () => {
      // Prompts is fetched before the children may render, and everything after it loads with the
      // children already in place.
      await screens.Prompts.warm()
      setSettled(true)
      // The next tap may come where there is no network.
      await OpenOverlay.warm()
      await screens.Player.warm()
      const { OFTEN_OPENED } = await loadOverlay()
      // These load side by side, and one failure fails the whole round, which loadIn then starts
      // again from the top.
      await Promise.all([...TABS, ...OFTEN_OPENED].map((screen) => screen.warm()))
    }
    // Home does without the rest, too; but a file that was lost on the way is asked for again, ever more seldom.
    const loadIn = (ms: number) => {
      // The wait doubles with each failure: 1, 2, then 4 seconds. Each round puts its timer in the
      // same variable, so the cleanup finds the latest one.
      timer = setTimeout(() => loadTheRest().catch(() => loadIn(2 * ms)), ms)
    }
    loadIn(SETTLED_AFTER_MS)
    return () => clearTimeout(timer)
  }, [])
  return isSettled ? children : null
}

/** What happens once, when the app has opened. */
function useStartOf(app: App) {
  const { family, openSettings } = app
  // The effect below runs once and keeps the first render's app; whatever happens after an await
  // has to ask for the app of that moment.
  const latest = useLatest(app)
  useEffect(() => {
    if (isNative()) {
      void quietly(async () => (await import('./phone')).confirmRunningBundle())
      void quietly(async () => {
        const { findStoryReadOn } = await import('../player/readingOn')
        const id = await findStoryReadOn()
        // The search takes time, and the family may have opened something meanwhile; a story found
        // late doesn't take its place.
        if (id && !latest.current.screen) latest.current.openPlayer(id, 'other')
      })
    }
    void startServices()
    if (takeSettingsWish()) openSettings()
    void family.reloadAll()
    // Without drafts the one reload above is enough. With drafts a second one follows the upload,
    // so that the lists hold the children just sent.
    if (kidDrafts().length === 0) return
    void quietly(async () => {
      await (await import('../content/kidUpload')).uploadKidDrafts()
      await family.reloadAll()
    })
  }, [])
}

/** A change of language loads the page again, on the settings it was made on. */
function takeSettingsWish(): boolean {
  const url = new URL(location.href)
  if (!url.searchParams.has('settings')) return false
  url.searchParams.delete('settings')
  // Replaces the entry rather than adding one, and keeps its state, so that loading the page again
  // doesn't open the settings once more. An address ending in ?settings=1&a=2 goes on as ?a=2.
  history.replaceState(history.state, '', url)
  return true
}
