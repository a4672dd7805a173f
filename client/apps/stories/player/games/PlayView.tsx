/** A play story on the whole screen: a start, its scenes one after the other, and an end. */

import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks'
import type { Story } from '../../../../../shared/stories/records'
import { pinScreen, setLandscape } from '../../../../core/platform/screen'
import { useStore } from '../../../../core/platform/store'
import { funnelDaily } from '../../../../core/reports/funnel'
import { translate } from '../../../../core/text/catalogue'
import { useNestedBack } from '../../../../kit/back'
import { useLatest } from '../../../../kit/latest'
import { TurnIcon } from '../../../../kit/moreIcons'
import { recordProgress } from '../../content/history'
import { logStoryEvent } from '../../content/reports'
import { useLockedEntry } from '../book/kidLock'
import { LanguageSheet } from '../book/LanguageSheet'
import { Corner } from './Corner'
import { End } from './End'
import { createFlow, playScenes } from './flow'
import { Intro, StoryPicture } from './Intro'
import styles from './PlayView.module.css'
import type { PlayProps } from './props'
import { SceneView } from './SceneView'
import { SkillsSummary } from './SkillsSummary'
import { useScreenShape } from './screenShape'
import { createToner } from './tone'

/**
 * Draws whatever step `flow` is at and passes news back to it: what the narrator does, a jump, and
 * the press on start. The order of the scenes is the business of `flow`; here live only the
 * sheets, the screen and the sound.
 */
export function PlayView(props: PlayProps) {
  const { s, playing, line, ready, lines, jump, shareControls, onClose } = props
  const latest = useLatest(props)
  // Made once and kept for the life of the view. Another story in `s` doesn't replace the run, so
  // an owner that changes stories needs a new `key`. `latest` lets this one run call the callbacks
  // of the newest props.
  const [flow] = useState(() => runOf(s, latest))
  const [toner] = useState(createToner)
  const now = useStore(flow.state)
  const shape = useScreenShape()
  const root = useRef<HTMLDivElement>(null)
  const exit = useLockedEntry(onClose !== undefined, () => onClose?.())
  const [sheet, setSheet] = useState<'langs' | 'skills'>()
  const closeSheet = useNestedBack(sheet !== undefined, () => setSheet(undefined))

  // Runs after the layout effects below, so on the first drawing `flow` has heard the narrator's
  // state and a wished jump before it is opened. The cleanup gives back the screen settings and
  // closes the sound.
  useEffect(() => {
    funnelDaily('st-play-open')
    setLandscape(true)
    pinScreen(true)
    flow.open()
    return () => {
      flow.close()
      toner.close()
      setLandscape(false)
      pinScreen(false)
    }
  }, [flow])

  // On every drawing: a line that is said twice begins without any other news.
  useLayoutEffect(() => flow.hear({ playing, line, ready, lines }))
  // Hangs on `n`, not on `at`, so that a new wish for the same scene is carried out as well.
  useLayoutEffect(() => {
    if (jump) flow.jump(jump.at)
  }, [jump?.n])

  // What was pressed last is gone with its scene; the keyboard goes on from the top of the new one.
  useEffect(() => {
    // When a focused element is removed, the focus falls back to the page, outside the root. Focus
    // that is still inside, say on a corner button, is left alone.
    if (!root.current?.contains(document.activeElement)) root.current?.focus({ preventScroll: true })
  }, [now.entries])

  // Some phones let sounds begin only inside a touch, and a game may sing before it is touched.
  const start = () => {
    // Has to happen within the press itself, so it stands first and nothing is awaited before it.
    // "Again" at the end goes through here too.
    toner.wake()
    flow.start()
  }
  // A step is a number only while a scene is shown; "intro" and "end" give no scene. `now.entries`
  // is the key below, so each entry builds a fresh `SceneView` and no state of a game is carried
  // over.
  const scene = typeof now.step === 'number' ? flow.scenes[now.step] : undefined
  return (
    <>
      <div ref={root} class={styles.play} data-theme="dark" tabIndex={-1}>
        {now.step === 'intro' && <Intro story={s} pictures={props} onStart={start} />}
        {scene && (
          <SceneView
            key={now.entries}
            scene={scene}
            tone={toner.play}
            flow={flow}
            play={props}
            isFramed={shape !== 'covered'}
          />
        )}
        {now.step === 'end' && (
          <End
            play={props}
            hasPlayed={now.played.length > 0}
            onAgain={start}
            onAdults={() => setSheet('skills')}
          />
        )}
        {shape === 'turn' && (
          <div class={styles.turn} role="alert">
            <StoryPicture story={s} preferHd={props.preferHd} eager />
            <TurnIcon />
            <p>{translate('st.play.rotate')}</p>
          </div>
        )}
        <Corner
          flow={flow}
          hasDots={scene !== undefined && shape !== 'turn'}
          exit={onClose && exit}
          lang={s.lang}
          share={shareControls}
          onLangs={() => setSheet('langs')}
        />
      </div>
      {sheet === 'langs' && <LanguageSheet lang={s.lang} {...shareControls} onClose={closeSheet} />}
      {sheet === 'skills' && (
        <SkillsSummary title={s.title} played={now.played} pictures={props} onClose={closeSheet} />
      )}
    </>
  )
}

/** The run of a story; a preview and a shared page leave no traces of it. */
function runOf(story: Story, latest: { readonly current: PlayProps }) {
  // Asked anew at each event, because the props may have changed since the run was made.
  const isReal = () => !latest.current.strictLocal && !latest.current.jump
  const flow = createFlow(playScenes(story), story.segments.length, {
    say: (line) => latest.current.onLine(line),
    hush: () => latest.current.onStop?.(),
    onPassed(kind) {
      if (isReal()) logStoryEvent('game_pass', { storyId: story.id, ref: kind })
    },
    onProgress(progress) {
      latest.current.onProgress?.(progress)
    },
    onStep(step, scenes) {
      if (!isReal()) return
      const isDone = step === 'end'
      // Steps count from zero and the history from one: the first of two scenes is stored as 1 of
      // 2, and the end as 2 of 2 and done.
      recordProgress(story.id, isDone ? scenes : step + 1, scenes, isDone)
    },
    onEnd() {
      funnelDaily('st-play-end')
      latest.current.onEnd()
    },
  })
  return flow
}
