/** A story as a paged book that keeps step with the voice. */

import { useEffect, useRef } from 'preact/hooks'
import { dirOf } from '../../../../../shared/i18n/languages'
import type { Scene, Story } from '../../../../../shared/stories/records'
import { quietly } from '../../../../core/platform/jobs'
import { useStore } from '../../../../core/platform/store'
import { funnelDaily } from '../../../../core/reports/funnel'
import { lazyPart } from '../../../../kit/lazyPart'
import { usePageFocus } from '../../../../kit/pageFocus'
import { useMediaHost } from '../../media/cdn'
import { isTextView, useViewMode } from '../../media/viewMode'
import { BookText } from './BookText'
import styles from './BookView.module.css'
import { CoverPage } from './CoverPage'
import { DimLayer } from './DimLayer'
import { Footer } from './Footer'
import { Header } from './Header'
import { bigLetters } from './inkStyle'
import { useKidLock } from './kidLock'
import { useListening } from './listening'
import { useOpenSheet } from './openSheet'
import { type Place, usePlace } from './place'
import type { BookProps } from './props'
import { useBookReports } from './reports'
import { SceneArt, stillUrl } from './SceneArt'
import { useFirstHint, useSegmentTools } from './segmentTools'
import { usePageTurns } from './turns'

const EndScreen = lazyPart(() => import('./EndScreen').then((module) => module.EndScreen))
const BookSheets = lazyPart(() => import('./BookSheets').then((module) => module.BookSheets))

/** What isn't on the first page comes while nobody waits for it, so that it is there without a network as well. */
const REST_WAIT_MS = 2_000

export function BookView(inputs: BookProps) {
  const { s, line = -1, marks = false, playing = false, dim = false, noMenu } = inputs
  useMediaHost()
  const isTextOnly = isTextView(useViewMode())
  const isRtl = dirOf(s.lang) === 'rtl'
  const kid = useKidLock(Boolean(inputs.initialKid), inputs.onKid)
  const isBig = useStore(bigLetters)
  const hasBigLetters = isBig || kid.isOn

  const sheet = useRef<HTMLDivElement>(null)
  const flow = useRef<HTMLDivElement>(null)
  const pictures = useRef<HTMLDivElement>(null)

  const firstHint = useFirstHint(s, inputs.own)
  const hinted = kid.isOn ? undefined : firstHint
  // A voice that is still being made must not move the lines when it comes.
  const hasSayRoom = !kid.isOn && (marks || inputs.status === 'queued')
  const look = [hasBigLetters, kid.isOn, hasSayRoom, hinted]
  const place = usePlace(inputs, { sheet, flow, isTextOnly, look }, kid.isOn)
  const { pages, page, isCover, isEnd, isAlong } = place
  const scene = pages[page]?.scene ?? -1
  const turning = { page, pageCount: pages.length, scene, isRtl, turn: place.turn, sheet, pictures }
  const turns = usePageTurns(turning)
  const handlers = kid.isOn && isAlong ? {} : turns.handlers

  const words = usePageFocus<HTMLElement>(`${isCover || isEnd} ${kid.isOn}`)
  const listening = useListening(inputs, place)
  const sheets = useOpenSheet(BookSheets.load)
  const tools = useSegmentTools(inputs, kid.isOn, hasSayRoom, (role) => sheets.open({ role }))
  useBookReports(inputs, place, kid.isOn)
  useEffect(() => {
    funnelDaily('st-book-open')
    warmLetters(s)
    const timer = setTimeout(() => {
      void EndScreen.load()
      if (!noMenu) void BookSheets.load()
    }, REST_WAIT_MS)
    return () => clearTimeout(timer)
  }, [])

  const onMenu = noMenu ? undefined : () => sheets.open('menu')
  const mayRunOnce = ({ at }: Scene) => !listening.hasReadAlong || (playing && line >= at)
  const scrubber = {
    page,
    total: pages.length,
    folio: `${page + 1} / ${pages.length}`,
    sceneStarts: sceneStartsOf(pages),
    thumbUrl: isTextOnly ? undefined : stillUrl(s.scenes?.[scene]?.art ?? s.art, inputs),
    onGo: place.goTo,
  }
  const hasPictures = Boolean(s.art || s.scenes?.length)
  const bookLook = isTextOnly && !isCover ? 'text' : hasPictures ? 'pictures' : 'plain'

  return (
    <div
      class={styles.book}
      data-phase={isEnd ? 'end' : isCover ? 'cover' : 'pages'}
      data-look={bookLook}
      data-theme={isEnd ? 'dark' : undefined}
    >
      {/* The way out comes before all that can be touched. */}
      <Header
        inputs={inputs}
        place={place}
        kid={kid}
        onMenu={onMenu}
        onPages={() => sheets.open('pages')}
        onLangs={() => sheets.open('langs')}
        onLight={listening.light}
      />
      {isEnd && (
        <div class={styles.end} {...turns.handlers}>
          <EndScreen inputs={inputs} place={place} kid={kid} />
        </div>
      )}
      {!isEnd && bookLook !== 'text' && (
        <div class={styles.art} {...handlers}>
          <SceneArt
            story={s}
            scene={isCover ? undefined : scene}
            local={inputs.local}
            preferHd={inputs.preferHd}
            dim={dim}
            onSlowVideo={inputs.onSlowVideo}
            turns={turns}
            mayRunOnce={mayRunOnce}
            pictures={pictures}
          />
        </div>
      )}
      {!isEnd && isCover && (
        <div class={styles.cover} {...handlers}>
          <CoverPage
            inputs={inputs}
            place={place}
            isKid={kid.isOn}
            onListen={listening.listen}
            onLight={listening.light}
          />
        </div>
      )}
      {!isEnd && !isCover && (
        <>
          <main
            // Whoever listens goes on at the button that stops the voice, which a child can't press.
            ref={isAlong && !kid.isOn ? undefined : words}
            class={styles.text}
            aria-label={s.title}
            tabIndex={-1}
            {...handlers}
          >
            <div ref={sheet} class={styles.sheet}>
              <BookText
                story={s}
                place={place}
                isTextOnly={isTextOnly}
                isBig={hasBigLetters}
                ink={listening.ink}
                voice={inputs}
                tools={tools}
                hinted={hinted}
                flow={flow}
              />
            </div>
          </main>
          <Footer
            inputs={inputs}
            place={place}
            isKid={kid.isOn}
            isTextOnly={isTextOnly}
            scrubber={scrubber}
            onListen={listening.listen}
            onMenu={onMenu}
          />
        </>
      )}
      <DimLayer isDimmed={dim && !sheets.current} onWake={inputs.onWake} />
      {sheets.current && (
        <BookSheets
          sheet={sheets.current}
          inputs={inputs}
          place={place}
          scrubber={scrubber}
          canInk={listening.canInk}
          onKid={kid.turnOn}
          onClose={sheets.close}
          closeFor={sheets.closeFor}
        />
      )}
    </div>
  )
}

/** Fetches the letters of the story while its cover is looked at. */
function warmLetters({ segments }: Story) {
  const family = getComputedStyle(document.documentElement).getPropertyValue('--font-book')
  void quietly(() => document.fonts.load(`1rem ${family}`, segments[0]?.text))
}

const sceneStartsOf = (pages: Place['pages']) =>
  pages.flatMap(({ scene }, page) => (page > 0 && scene !== pages[page - 1]?.scene ? [page] : []))
