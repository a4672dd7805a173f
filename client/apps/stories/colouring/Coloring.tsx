/** The colouring screen: a child picks a picture, waits for its page if need be, and paints it. */

import { createPortal } from 'preact'
import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks'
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
import styles from './Coloring.module.css'
import { coloringErrorText } from './errorText'
import { PrintIcon, RotateIcon } from './icons'
import { outputAvailable } from './output'
import type { MenuItem } from './PaintMenu'
import { PaintView } from './PaintView'
import { Picker } from './Picker'
import { coverPathOf, pageThumbUrl } from './pictures'
import type { ColoringProps } from './props'
import { pageShape } from './readiness'
import { canRotate } from './turning'
import { deleteForGood } from './unsent'
import { type Desk, useDesk } from './useDesk'
import { useWayOut } from './useWayOut'
import { WaitView } from './WaitView'

const RATIOS = { portrait: 2 / 3, landscape: 3 / 2, square: 1 }

export default function Coloring(props: ColoringProps) {
  return createPortal(<Screen {...props} />, document.body)
}

function Screen(props: ColoringProps) {
  const { drawing, onClose } = props
  const frame = useRef<HTMLDivElement>(null)
  useInertBehind(frame)
  const desk = useDesk(props)
  const { mode, choice, isForPrint, picks, page, output } = desk
  const { painting } = page
  const [isAsking, setAsking] = useState(false)
  const [isDeleting, setDeleting] = useState(false)
  const [progressPlace, setProgressPlace] = useState<HTMLDivElement | null>(null)

  useEffect(() => logStoryEvent('coloring_open'), [])
  useLayoutEffect(() => frame.current?.focus({ preventScroll: true }), [mode])

  const wayOut = useWayOut(frame, mode === 'paint', onClose)
  const back = drawing ? onClose : desk.lookAgain
  const closeAsk = useNestedBack(isAsking, () => setAsking(false))

  async function deleteOpenDrawing() {
    closeAsk()
    const id = painting?.id()
    painting?.rest(true)
    setDeleting(true)
    try {
      if (id) await deleteForGood(id)
    } catch (error) {
      painting?.rest(false)
      setDeleting(false)
      return output.setTrouble(coloringErrorText(error))
    }
    props.onSaved()
    wayOut.leave()
  }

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
      ratio={RATIOS[choice?.shape ?? pageShape()]}
      page={painting?.sheet.url}
      place={place}
      onDone={desk.arrived}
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
          isBusy={output.isBusy}
          trouble={output.trouble}
          onClose={onClose}
          onRotate={canRotate() ? desk.turn : undefined}
          onPaint={(level) => desk.choose(level, false)}
          onPrint={outputAvailable() ? (level) => desk.choose(level, true) : undefined}
        />
      )}
      {mode === 'wait' && isForPrint && (
        <div class={styles.printing}>
          <header>
            <button type="button" class={controls.round} aria-label={translate('a11y.back')} onClick={back}>
              <BackIcon />
            </button>
            <h1 class={controls.storyTitle} dir="auto">
              {title}
            </h1>
          </header>
          <div class={styles.board}>{failure || wait()}</div>
        </div>
      )}
      {mode !== 'look' && !isForPrint && (
        <PaintView
          title={title}
          painting={isDeleting ? undefined : painting}
          instead={failure || (mode === 'wait' && wait(progressPlace)) || undefined}
          progress={mode === 'wait' && !failure && <div ref={setProgressPlace} />}
          trouble={output.trouble}
          colours={desk.colours}
          kit={desk.kit}
          source={beneath}
          menu={menuOf(desk, drawing && (() => setAsking(true)))}
          hints={wayOut.hints}
          hasEntrance={desk.hasEntrance}
          onKit={desk.setKit}
          onTouch={() => output.setTrouble(undefined)}
          // The wish to delete is carried out all the same.
          onBack={isDeleting ? wayOut.leave : back}
          onExit={() => {
            void painting?.save()
            wayOut.leave()
          }}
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

/** What else can be done with the page on the desk. */
function menuOf({ turn, output }: Desk, onDelete: (() => void) | undefined): MenuItem[] {
  const { isBusy, share, print } = output
  const menu: MenuItem[] = []
  if (canRotate()) menu.push({ label: translate('st.color.rotate'), Icon: RotateIcon, onChoose: turn })
  if (outputAvailable()) {
    menu.push({ label: translate('st.color.share'), Icon: ShareIcon, isBusy, onChoose: share })
    menu.push({
      label: translate('st.color.print'),
      Icon: PrintIcon,
      isBusy,
      onChoose: () => void print(true),
    })
  }
  if (onDelete) {
    menu.push({ label: translate('st.color.delete'), Icon: TrashIcon, isDanger: true, onChoose: onDelete })
  }
  return menu
}
