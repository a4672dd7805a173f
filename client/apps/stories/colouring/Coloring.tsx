/** The colouring screen: a child picks a picture, waits for its page if need be, and paints it. */

import { createPortal } from 'preact'
import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks'
import type { ColoringLevel } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { useNestedBack } from '../../../kit/back'
import controls from '../../../kit/controls.module.css'
import { DeleteAsk } from '../../../kit/DeleteAsk'
import { BackIcon } from '../../../kit/icons'
import { useInertBehind } from '../../../kit/inert'
import { ShareIcon, TrashIcon } from '../../../kit/moreIcons'
import { useImageLoader } from '../art/useImageLoader'
import { coloringKey, drawingSourceUrl } from '../content/links'
import { logStoryEvent } from '../content/reports'
import { coloringLevel } from '../content/vocabulary'
import styles from './Coloring.module.css'
import { coloringErrorText } from './errorText'
import { PrintIcon, RotateIcon } from './icons'
import type { Choice } from './load'
import { outputAvailable } from './output'
import type { MenuItem } from './PaintMenu'
import { PaintView } from './PaintView'
import { Picker } from './Picker'
import { coverPathOf, pageThumbUrl } from './pictures'
import type { ColoringProps } from './props'
import { knownPage, pageShape } from './readiness'
import type { Kit } from './Tray'
import { canRotate, useTurning } from './turning'
import { deleteForGood } from './unsent'
import { useColours } from './useColours'
import { useOutput } from './useOutput'
import { usePage } from './usePage'
import { usePicks } from './usePicks'
import { WaitView } from './WaitView'

const RATIOS = { portrait: 2 / 3, landscape: 3 / 2, square: 1 }

type Mode = 'look' | 'wait' | 'paint'

export default function Coloring(props: ColoringProps) {
  return createPortal(<Screen {...props} />, document.body)
}

function Screen(props: ColoringProps) {
  const { drawing, age, ages, onClose } = props
  const frame = useRef<HTMLDivElement>(null)
  useInertBehind(frame)

  const [mode, setMode] = useState<Mode>(drawing ? 'wait' : 'look')
  const [isForPrint, setForPrint] = useState(false)
  const [choice, setChoice] = useState<Choice>()
  const [level, setLevel] = useState(() => coloringLevel(ages.length > 0 ? Math.min(...ages) : age))
  const [kit, setKit] = useState<Kit>({ tool: 'fill', size: 1 })
  const [hasEntrance, setEntrance] = useState(false)
  const [isAsking, setAsking] = useState(false)
  const [hints, setHints] = useState(0)
  const colours = useColours()
  const picks = usePicks(props, mode === 'look', level, colours)
  const page = usePage({ choice, drawing, colours, sheetOf: picks.sheetOf, onSaved: props.onSaved })
  const { painting } = page
  const { isBusy, print, share, trouble, setTrouble } = useOutput(painting)

  useEffect(() => logStoryEvent('coloring_open'), [])
  useLayoutEffect(() => frame.current?.focus({ preventScroll: true }), [mode])

  // ---- The way out ----

  const isExiting = useRef(false)
  const [isLeaving, setLeaving] = useState(false)
  const backFromPaint = useNestedBack(mode === 'paint' && !isLeaving, () => {
    // A painting is never closed by a child's swipe.
    if (!isExiting.current) return setHints((shown) => shown + 1)
    setLeaving(true)
    onClose()
  })
  function exit() {
    void painting?.save()
    isExiting.current = true
    backFromPaint()
  }
  const back = () => (drawing ? onClose() : setMode('look'))

  const closeAsk = useNestedBack(isAsking, () => setAsking(false))
  useEffect(() => {
    const typed = (event: KeyboardEvent) => {
      const isCovered = frame.current?.querySelector('[role=dialog]') != null
      if (event.key === 'Escape' && !event.defaultPrevented && !isCovered && mode !== 'paint') onClose()
    }
    addEventListener('keydown', typed)
    return () => removeEventListener('keydown', typed)
  }, [mode, onClose])

  const isTurnable = choice !== undefined && !isForPrint && mode !== 'look'
  const turn = useTurning(isTurnable, () => {
    const shape = pageShape()
    if (!choice || shape === choice.shape || (painting && !painting.isUntouched())) return
    setChoice({ ...choice, shape })
    setMode(knownPage(choice.source.src, choice.level, shape) ? 'paint' : 'wait')
  })

  async function deleteOpenDrawing() {
    closeAsk()
    const id = painting?.id()
    painting?.rest(true)
    try {
      if (id) await deleteForGood(id)
    } catch (error) {
      painting?.rest(false)
      return setTrouble(coloringErrorText(error))
    }
    props.onSaved()
    isExiting.current = true
    backFromPaint()
  }

  // ---- From the picker to the page ----

  function chooseLevel(chosen: ColoringLevel, isPrint: boolean) {
    const source = picks.page
    if (!source) return
    const shape = pageShape()
    const isOpen =
      choice !== undefined &&
      coloringKey(choice.source.src) === coloringKey(source.src) &&
      choice.level === chosen &&
      choice.shape === shape
    setTrouble(undefined)
    if (isPrint && isOpen && painting) return void print(false)
    setLevel(chosen)
    setForPrint(isPrint)
    if (!isOpen) setChoice({ source, level: chosen, shape })
    else if (page.error) page.retry()
    if (!isPrint) setKit({ tool: 'fill', size: kit.size })
    setEntrance(false)
    setMode(!isPrint && knownPage(source.src, chosen, shape) ? 'paint' : 'wait')
  }

  function arrived(wasRevealed: boolean) {
    if (!isForPrint) {
      setEntrance(!wasRevealed)
      return setMode('paint')
    }
    setForPrint(false)
    setMode('look')
    void print(false)
  }

  // ---- What is seen ----

  const title = drawing?.title ?? (mode === 'look' ? picks.page?.title : choice?.source.title) ?? ''
  const source = choice?.source
  const thumb = drawing ? drawingSourceUrl(drawing) : source ? pageThumbUrl(source) : null
  const beneath = useImageLoader({
    resetKey: drawing
      ? `d:${drawing.id}:${drawing.source}`
      : `${source && coloringKey(source.src)}:${source?.thumb}`,
    resolve: (tried) => (drawing || !source ? thumb : pageThumbUrl(source, tried)),
    active: mode === 'paint',
    coverPath: source && coverPathOf(source),
  })

  const hasOutput = outputAvailable()
  const menu: MenuItem[] = []
  if (canRotate()) menu.push({ label: translate('st.color.rotate'), Icon: RotateIcon, onChoose: turn })
  if (hasOutput) {
    menu.push({ label: translate('st.color.share'), Icon: ShareIcon, isBusy, onChoose: share })
    menu.push({
      label: translate('st.color.print'),
      Icon: PrintIcon,
      isBusy,
      onChoose: () => void print(true),
    })
  }
  if (drawing) {
    menu.push({
      label: translate('st.color.delete'),
      Icon: TrashIcon,
      isDanger: true,
      onChoose: () => setAsking(true),
    })
  }

  const [progressPlace, setProgressPlace] = useState<HTMLDivElement | null>(null)
  const failure = page.error !== undefined && (
    <div class={styles.failure} role="alert">
      <p>{coloringErrorText(page.error)}</p>
      <button type="button" class={controls.second} onClick={page.retry}>
        {translate('st.color.retry')}
      </button>
    </div>
  )
  const wait = (place?: HTMLElement | null) => (
    <WaitView
      key={`${choice?.shape}`}
      thumb={thumb}
      ratio={choice ? RATIOS[choice.shape] : RATIOS[pageShape()]}
      page={painting?.sheet.url}
      place={place}
      onDone={arrived}
    />
  )

  return (
    <div
      ref={frame}
      class={styles.screen}
      role="dialog"
      aria-modal="true"
      aria-label={title || translate('st.color.title')}
      tabIndex={-1}
    >
      {mode === 'look' && (
        <Picker
          {...picks}
          isBusy={isBusy}
          trouble={trouble}
          onClose={onClose}
          onRotate={canRotate() ? turn : undefined}
          onPaint={(chosen) => chooseLevel(chosen, false)}
          onPrint={hasOutput ? (chosen) => chooseLevel(chosen, true) : undefined}
        />
      )}
      {mode === 'wait' && isForPrint && (
        <div class={styles.printing}>
          <header>
            <button type="button" class={controls.round} aria-label={translate('a11y.back')} onClick={back}>
              <BackIcon />
            </button>
            <h1 class={controls.storyTitle}>{title}</h1>
          </header>
          <div class={styles.board}>{failure || wait()}</div>
        </div>
      )}
      {mode !== 'look' && !isForPrint && (
        <PaintView
          title={title}
          painting={painting}
          instead={failure || (mode === 'wait' && wait(progressPlace)) || undefined}
          progress={mode === 'wait' && !failure && <div ref={setProgressPlace} />}
          trouble={trouble}
          colours={colours}
          kit={kit}
          source={beneath}
          menu={menu}
          hints={hints}
          hasEntrance={hasEntrance}
          onKit={setKit}
          onTouch={() => setTrouble(undefined)}
          onBack={back}
          onExit={exit}
        />
      )}
      {isAsking && (
        <DeleteAsk
          title={translate('st.color.delete')}
          what={translate('st.color.deleteText')}
          onKeep={closeAsk}
          onDelete={deleteOpenDrawing}
        />
      )}
    </div>
  )
}
