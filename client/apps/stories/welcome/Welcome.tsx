/** The first run: from the cover to a shelf that fits this family's children. */

import type { ComponentChildren } from 'preact'
import { useEffect, useRef, useState } from 'preact/hooks'
import type { LibraryStory } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { welcomeEvent } from '../../../core/reports/usage'
import { type TextKey, translate } from '../../../core/text/catalogue'
import { useNestedBack } from '../../../kit/back'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { useFocusKept } from '../../../kit/focus'
import { usePageFocus } from '../../../kit/pageFocus'
import { pageScroller } from '../../../kit/viewport'
import { TopicGrid } from '../browse/topics'
import { markLikesAsked, markWelcomed } from '../content/choices'
import { storyErrorText } from '../content/errorText'
import { storyAge } from '../content/kids'
import { setStoryLangs } from '../content/langs'
import { fetchLibrary } from '../content/library'
import { withSpokenTitles } from '../content/tales'
import { Boat } from './Boat'
import { CoverStep } from './CoverStep'
import { KidStep } from './KidStep'
import { changeKid, datedKids, firstKids, type KidEntry } from './kids'
import { LanguageStep } from './LanguageStep'
import { useLanguageChoice } from './languages'
import { ReadyStep } from './ReadyStep'
import { StepHeader } from './StepHeader'
import { createKidSaver } from './saveKids'
import styles from './Welcome.module.css'

export type WelcomeProps = {
  /**
   * With 'kid' the run begins past the cover: the language question is not asked, and the way back
   * from the kid question closes the run.
   */
  start?: 'cover' | 'kid'
  onClose: () => void
  onSignIn: () => void
  /** The kids are heroes now. */
  onSaved: () => Promise<void>
  onPlay: (storyId: string, title: string) => void
  onEdit: () => void
}

type Step = 'cover' | 'lang' | 'kid' | 'likes' | 'done'

/**
 * Holds the state of the run and draws one step at a time: the cover, the languages if they are
 * offered, the kids, one question of likes for each dated kid, and the story. The steps hand back
 * a new list or call a callback, and useSaving leads from the last question to the story. The
 * order of the returns below matters, since each one relies on those before it having dealt with
 * their own steps.
 */
export default function Welcome(props: WelcomeProps) {
  const { start = 'cover', onClose, onSignIn } = props
  const [step, setStep] = useState<Step>(start)
  // Called while the cover is still showing, so the languages have time to arrive before the start
  // button is pressed.
  const languages = useLanguageChoice(start === 'cover')
  /** Fixed at the start: languages that arrive later change nothing. */
  const [asksLanguage, setAsksLanguage] = useState(false)
  // firstKids is passed uncalled, so it runs once. A call here would make a new kid with a new key
  // at each render, only to throw it away.
  const [list, setList] = useState(firstKids)
  // The index of the kid whose likes are asked. It counts within the list as it stands after the
  // undated kids are taken out.
  const [liking, setLiking] = useState(0)
  // The callback may use setReady, which is declared further down, because it runs only after a
  // save and not during this render.
  const saving = useSaving(props, (story) => {
    setReady(story)
    setStep('done')
  })
  useFocusKept(saving.isBusy)
  const [ready, setReady] = useState<LibraryStory>()

  useEffect(() => {
    if (step === 'cover') welcomeEvent('cover')
    // From one kid's likes to the next the step stays 'likes', so the effect depends on liking
    // too. Without it the next question would open scrolled to where the last one was left.
    pageScroller().scrollTo({ top: 0, behavior: 'instant' })
  }, [step, liking])

  // Goes back one question: from the third kid's likes to the second's, then the first's, then to
  // the kids. From there it leads to the languages if they were asked, else to the cover, or out
  // if the run began without one.
  const back = () => {
    // A save may still be running. Its late answer must not carry the family on to the story after
    // they have gone back.
    if (step === 'likes') saving.leave()
    if (step === 'likes' && liking > 0) setLiking(liking - 1)
    else if (step === 'likes') setStep('kid')
    else if (step === 'kid' && asksLanguage) setStep('lang')
    else if (start === 'cover') setStep('cover')
    else onClose()
  }
  // The phone's own way back leads through the questions, too.
  useNestedBack(step !== 'cover' && step !== 'done', back)

  const { kids } = list
  // Used for the count of steps and the state of the button while the kids are edited. The list
  // itself keeps its undated entries until the family goes on.
  const dated = datedKids(list)
  const kid = kids[liking]
  // Moves the later steps on by one place when the language question came first.
  const before = asksLanguage ? 1 : 0

  if (step === 'cover') {
    return (
      <Boat place="cover">
        <CoverStep
          onSignIn={onSignIn}
          onStart={() => {
            welcomeEvent('start')
            setAsksLanguage(languages.isOffered)
            // Reads isOffered again and not asksLanguage, which still has its old value until the
            // next render.
            setStep(languages.isOffered ? 'lang' : 'kid')
          }}
        />
      </Boat>
    )
  }
  if (step === 'done' && ready) {
    const play = () => props.onPlay(ready.id, ready.title)
    return <ReadyStep kids={kids} story={ready} onPlay={play} onEdit={props.onEdit} onAll={onClose} />
  }

  const skip = () => {
    // A save that ends after the skip could otherwise show its story, or call onClose a second
    // time.
    saving.leave()
    markWelcomed()
    welcomeEvent('skip')
    if (step === 'kid' || step === 'likes') welcomeEvent(`skip-${step}`)
    onClose()
  }
  // Two dated kids and a language question make 2 + 2 + 1 = 5: languages at 1, kids at 2, likes at
  // 3 and 4, and one place left for the story. With no dated kid yet, one is counted all the same.
  const steps = Math.max(1, dated.kids.length) + 2 + before

  if (step === 'lang') {
    return (
      <Page
        name="lang"
        header={<StepHeader at={1} steps={steps} onBack={back} onSkip={skip} />}
        title={translate('st.lang.welTitle')}
        text="st.lang.welText"
        isShort
        action={translate('sat.babyGo')}
        onAction={() => {
          // The choice is stored only here, on going on, so the way back and the skip store
          // nothing.
          setStoryLangs(languages.chosen)
          setStep('kid')
        }}
      >
        <LanguageStep choice={languages} />
      </Page>
    )
  }

  // An index without an entry leads here as well, so the code below can rely on kid being there.
  if (step === 'kid' || !kid) {
    return (
      <Page
        name="kid"
        header={<StepHeader at={1 + before} steps={steps} onBack={back} onSkip={skip} />}
        title={translate('st.wel.who')}
        text="st.wel.whoText"
        action={translate('sat.babyGo')}
        isDisabled={dated.kids.length === 0}
        onAction={() => {
          welcomeEvent('kid')
          // From here on the list has dated kids only, so liking walks through exactly those that
          // are saved. An undated entry stays gone if the family comes back to the kids.
          setList(dated)
          setLiking(0)
          setStep('likes')
        }}
      >
        <KidStep list={list} onChange={setList} />
      </Page>
    )
  }

  const isLast = liking === kids.length - 1
  const name = kid.name.trim()
  return (
    <Page
      name={`likes ${liking}`}
      header={
        <StepHeader at={liking + 2 + before} steps={kids.length + 2 + before} onBack={back} onSkip={skip} />
      }
      title={name ? translate('st.wel.likes', { name }) : translate('st.wel.likesKid')}
      text="st.wel.likesText"
      action={translate(saving.isBusy ? 'st.wel.picking' : isLast ? 'st.wel.pick' : 'sat.babyGo')}
      isDisabled={saving.isBusy}
      hasPictures
      error={saving.error}
      onAction={() => {
        // Before the last kid only the index moves on. The last press saves all kids together.
        if (!isLast) return setLiking(liking + 1)
        welcomeEvent('likes')
        markLikesAsked()
        // Nothing has to be caught here: save turns a failure into saving.error itself.
        void saving.save(kids)
      }}
    >
      <TopicGrid value={kid.likes} onChange={(likes) => setList(changeKid(list, liking, { likes }))} />
    </Page>
  )
}

type PageProps = {
  /** Tells one question from the next. */
  name: string
  header: ComponentChildren
  title: string
  text: TextKey
  action: string
  isDisabled?: boolean
  /** Few answers stand in the middle, many begin at the top. */
  isShort?: boolean
  /** Its answers are pictures: they need no other one above them. */
  hasPictures?: boolean
  error?: string
  onAction: () => void
  children: ComponentChildren
}

/** A question of the first run, with the one button that leads on. */
function Page(page: PageProps) {
  const { error } = page
  // All questions are drawn by the same component in the same place, so Preact keeps its instance.
  // The name is what changes from "likes 0" to "likes 1".
  const heading = usePageFocus<HTMLHeadingElement>(page.name)
  return (
    <Boat place={page.hasPictures ? undefined : 'above'}>
      <div class={classes(styles.page, !page.hasPictures && styles.under)}>
        {page.header}
        <main class={classes(styles.question, page.isShort && styles.short)}>
          <h1 ref={heading} id="question" tabIndex={-1}>
            {page.title}
          </h1>
          <p>{translate(page.text)}</p>
          {page.children}
        </main>
        <footer class={styles.foot}>
          {error && (
            <p class={controls.error} role="alert">
              {error}
            </p>
          )}
          <button type="button" class={controls.main} disabled={page.isDisabled} onClick={page.onAction}>
            {page.action}
          </button>
        </footer>
      </div>
    </Boat>
  )
}

/** Keeps the kids, and finds the story of today for them. */
function useSaving({ onClose, onSaved }: WelcomeProps, onReady: (story: LibraryStory) => void) {
  // createKidSaver() is called at each render, but the ref keeps only the first result. A second
  // try after a failure therefore uses the same saver as the first.
  const saveKids = useRef(createKidSaver())
  /** Somebody who went on meanwhile is not called back. */
  const isAwaited = useRef(false)
  const [isBusy, setBusy] = useState(false)
  const [error, setError] = useState('')

  async function save(kids: readonly KidEntry[]) {
    // Set again for each try, as an earlier way back may have cleared it.
    isAwaited.current = true
    setBusy(true)
    setError('')
    try {
      // The kids come first: if this fails, neither onSaved nor the library is reached, and the
      // error text is shown.
      await saveKids.current(kids)
      // Not awaited, and called before the check of isAwaited: the kids are saved even if the
      // family has left the question by now.
      void quietly(onSaved)
      // The first kid alone decides the age for which the library is fetched.
      const library = await fetchLibrary(storyAge(kids[0]?.born ?? ''))
      if (!isAwaited.current) return
      const story = withSpokenTitles(library).stories.find(({ ofDay }) => ofDay)
      // Without a story marked ofDay the last page would have nothing to show, so the run closes.
      if (!story) return onClose()
      welcomeEvent('done')
      onReady(story)
    } catch (failure) {
      // After leave() a failure is dropped, or its text would greet the family when they return to
      // the likes.
      if (isAwaited.current) setError(storyErrorText(failure))
    } finally {
      // Runs after the early returns too. Otherwise the button would stay disabled for a family
      // that went back during a save and came again.
      setBusy(false)
    }
  }
  // Stops no request. It only makes save ignore what comes of it.
  const leave = () => {
    isAwaited.current = false
  }
  return { isBusy, error, save, leave }
}
