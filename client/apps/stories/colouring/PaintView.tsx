/** The painting itself: the page, what lies around it, and what can be done with it. */

import type { ComponentChildren } from 'preact'
import { useState } from 'preact/hooks'
import { createStore, useStore } from '../../../core/platform/store'
import { translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'
import { EyeIcon, UndoIcon } from '../../../kit/moreIcons'
import { useNoOffers } from '../../../kit/offers'
import { Spinner } from '../../../kit/Spinner'
import type { LoadingPicture } from '../art/usePicture'
import { HoldToExit } from './HoldToExit'
import { PaintCanvas } from './PaintCanvas'
import { PaintLayout } from './PaintLayout'
import { type MenuItem, PaintMenu } from './PaintMenu'
import styles from './PaintView.module.css'
import type { Painting } from './painting'
import { type Kit, Tray } from './Tray'
import type { Colours } from './useColours'
import { WHOLE_PAGE } from './zoom'

type PaintViewProps = {
  title: string
  /** None until the page has come. */
  painting?: Painting
  /** Stands in the page's place: the wait for it, or why it can't be had. */
  instead?: ComponentChildren
  progress?: ComponentChildren
  /** What went wrong with the page on the desk. */
  trouble?: string
  colours: Colours
  kit: Kit
  source?: LoadingPicture
  menu: MenuItem[]
  hints: number
  hasEntrance: boolean
  onKit: (kit: Kit) => void
  onTouch: () => void
  onBack: () => void
  onExit: () => void
}

export function PaintView(props: PaintViewProps) {
  const { title, painting, instead, trouble, colours, kit, source } = props
  const [zoom] = useState(() => createStore(WHOLE_PAGE))
  const { s: scale } = useStore(zoom)
  const [isPeeking, setPeeking] = useState(false)
  const cover = () => setPeeking(false)
  useNoOffers(true)

  return (
    <PaintLayout
      isWaiting={!painting || instead !== undefined}
      onBack={props.onBack}
      exit={<HoldToExit hints={props.hints} onExit={props.onExit} />}
      onFit={scale > 1 ? () => zoom.set(WHOLE_PAGE) : undefined}
      progress={props.progress}
      buttons={
        <>
          {source?.src && (
            <button
              type="button"
              class={controls.round}
              aria-label={translate('st.color.peek')}
              onPointerDown={({ currentTarget, pointerId }) => {
                currentTarget.setPointerCapture(pointerId)
                setPeeking(true)
              }}
              onPointerUp={cover}
              onPointerCancel={cover}
              onLostPointerCapture={cover}
              onKeyDown={(event) => {
                if (!event.repeat && (event.key === ' ' || event.key === 'Enter')) setPeeking(true)
              }}
              onKeyUp={cover}
              onBlur={cover}
              onContextMenu={(event) => event.preventDefault()}
            >
              <EyeIcon lit={isPeeking} />
            </button>
          )}
          {painting ? <UndoButton painting={painting} /> : <span class={controls.round} />}
          <PaintMenu items={props.menu} />
        </>
      }
      tray={<Tray colours={colours} kit={kit} onKit={props.onKit} />}
    >
      {instead ??
        (painting ? (
          <PaintCanvas
            key={painting.sheet.url}
            painting={painting}
            label={title || translate('st.color.title')}
            held={{ ...kit, colour: colours.current }}
            zoom={zoom}
            source={source}
            isPeeking={isPeeking}
            hasEntrance={props.hasEntrance}
            onTouch={props.onTouch}
          />
        ) : (
          <p class={styles.soon}>
            <Spinner />
          </p>
        ))}
      {trouble && (
        <p class={styles.trouble} role="alert">
          {trouble}
        </p>
      )}
    </PaintLayout>
  )
}

function UndoButton({ painting }: { painting: Painting }) {
  useStore(painting.changes)
  return (
    <button
      type="button"
      class={controls.round}
      aria-label={translate('st.color.undo')}
      disabled={painting.layer.undo.length === 0}
      onClick={() => painting.undo()}
    >
      <UndoIcon />
    </button>
  )
}
